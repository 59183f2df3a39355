#pragma once

#include <map>
#include <set>
#include <vector>

#include "engine/base/Runtime.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Length of rays towards the ground, in metres.
inline constexpr float _maxRayDist = 200;
/// Maximum distance in metres from an actor's feet to the ground at which the actor counts as grounded.
inline constexpr float _isInAirHeight = 0.3f;
/// Height above the feet at which rays towards the ground start, in metres.
inline constexpr float _offsetHeight = 0.2f;
/// Height above the feet at which raycasts for an extrapolated remote actor start, in metres.
inline constexpr float DR_OffsetHeight_ = 0.05f;
/// Distance in metres by which the start of each shot is moved backwards, against the direction of the shot.
inline constexpr float shootOffset = 0.2f;

inline constexpr int32_t playerHurtActionID = 382, jumpActionID = 29;
/// The weapon that every player starts with. The HUD doesn't announce it.
inline constexpr int32_t firstWeaponSkinID = 310001;
/// `sceneitem_drop_type` of items that contain weapons.
inline constexpr int32_t weaponDropType = 3;
/// ID of the box that contains the level-up skills.
inline constexpr int32_t pveLevelUpSkillBoxId = 15000000;

/// Path prefix of animator controllers.
inline constexpr const char* acPath = "Prefab/Avatars/AnimatorController/AC_";
inline constexpr const char* onGroundEffectPath = "Prefab/GFX/Game/GFX_Common_LandDust_001";
inline constexpr const char* moveWindEffectPath = "PrefabManagement/High/Common/GFX_MoveWind_001";
inline constexpr const char* moveDustEffectPath = "PrefabManagement/High/Common/GFX_MoveSmoke_001";
/// Name of the sorting layer for the background of the battle.
inline constexpr const char* backGround = "BackGround";

/// Values shared by the systems and windows of the battle. Most of them aren't reset between battles.
struct SharedValues {
    /// Distance to the current aim point in metres. Updated each frame.
    float AnimingDistance = 0;
    /// Centre of the screen in pixels.
    Vector2 ScreenCenter;

    /// Ratio of an actor's stored health to its displayed health.
    uint32_t ClientHpRatio = 1;
    /// Reference resolution of the UI, adapted to the aspect ratio of the screen.
    int32_t OriginalResolutionWidth = 1920;
    int32_t OriginalResolutionHeight = 1080;
    /// Maximum number of received poses of a remote actor that may wait to be displayed. If there are more, the actor
    /// jumps to the newest one.
    int32_t EntityInterpMaxSkipFrameCount = 0;

    /// Number of rounds that each shot consumes. Reset to 1 after each battle.
    int32_t shootCostBulletCnt = 1;
    /// ID of the action that makes a summoned copy of a player disappear. -1 until it has been read from the game
    /// config.
    int32_t visionDeadAction = -1;
    int32_t playerRankScore = 0;
    /// Set at the end of a round. The bullet system then removes all bullets and clears the flag.
    bool isRoundOverClearBullet = false;
    /// Some missiles are charged before they are launched. In the meantime, an effect marks the ground below them. This
    /// is the number of these effects. While this isn't 0, the camera renders a depth texture.
    int32_t alterBulletCnt = 0;
    /// Some actions create an area that cancels overlapping enemy areas. The key is the ID of such an action. The value
    /// contains the IDs of the actions whose areas are cancelled.
    std::map<int32_t, std::set<int32_t>> interruptAreaCreateActionIdsDic;
    /// Parsed parameters of buffs, keyed by buff ID: one list of numbers for each level.
    std::map<int32_t, std::vector<std::vector<float>>> buffInfoParams;

    /// Whether the countdown to a camp's victory is running (see `RushHourEvent`). In the meantime, the end of the
    /// match isn't announced.
    bool isShowFishCountDown = false;
    bool isOpenPhraseMenu = false;
    bool isDragPhraseMenu = false;

    /// Movement caused by the current skill: `x` is the type of the action node that moves the actor, `y` is the force.
    /// Sent with the next action request, and then reset.
    Vector2 kLuaTmpVector24;
};

inline SharedValues& BattleValues() {
    return Runtime::State<SharedValues>();
}

}  // namespace Quillory
