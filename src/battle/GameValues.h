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
/// Height above the feet at which rays towards the ground start for extrapolated remote actors, in metres.
inline constexpr float DR_OffsetHeight_ = 0.05f;
/// Distance behind the muzzle at which shots start, in metres.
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
/// Name of the sorting layer for objects behind the battle.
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
    /// If more than this many poses of a remote actor are waiting to be played, the actor jumps to the newest one.
    int32_t EntityInterpMaxSkipFrameCount = 0;

    /// Rounds used per shot. Reset to 1 after each battle.
    int32_t shootCostBulletCnt = 1;
    /// ID of the action that makes a summoned copy of a player disappear. -1 until it has been read from the game
    /// config.
    int32_t visionDeadAction = -1;
    int32_t playerRankScore = 0;
    /// Set at the end of a round. The bullet system then removes all bullets and clears the flag.
    bool isRoundOverClearBullet = false;
    /// Number of ground marks below missiles that are still charging. While there are any, the depth texture is
    /// enabled.
    int32_t alterBulletCnt = 0;
    /// Which areas cancel others: maps the ID of an area's action to the IDs of the actions whose areas are cancelled
    /// on contact. Areas of the same side don't cancel each other.
    std::map<int32_t, std::set<int32_t>> interruptAreaCreateActionIdsDic;
    /// Parsed parameter sets of buffs, by buff ID.
    std::map<int32_t, std::vector<std::vector<float>>> buffInfoParams;

    bool isShowFishCountDown = false;
    bool isOpenPhraseMenu = false;
    bool isDragPhraseMenu = false;

    /// Type (x) and force (y) of the movement node that a skill is running. Sent with the next action request, then
    /// reset.
    Vector2 kLuaTmpVector24;
};

inline SharedValues& BattleValues() {
    return Runtime::State<SharedValues>();
}

}  // namespace Quillory
