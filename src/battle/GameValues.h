#pragma once

#include <map>
#include <set>
#include <vector>

#include "engine/base/Runtime.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// In metres: a ground ray starts `_offsetHeight` above the point and is `_maxRayDist` long; a point stands on the
/// ground up to `_isInAirHeight` above it.
inline constexpr float _maxRayDist = 200;
inline constexpr float _isInAirHeight = 0.3f;
inline constexpr float _offsetHeight = 0.2f;
/// For remote actors that are extrapolated: how many metres above the point the ground ray starts.
inline constexpr float DR_OffsetHeight_ = 0.05f;
/// How many metres behind its muzzle a shot starts.
inline constexpr float shootOffset = 0.2f;

/// The actions of an actor that takes damage, and of one that jumps.
inline constexpr int32_t playerHurtActionID = 382, jumpActionID = 29;
/// The weapon with which everybody starts; no window tells of it.
inline constexpr int32_t firstWeaponSkinID = 310001;
/// The `sceneitem_drop_type` of an item that holds weapons.
inline constexpr int32_t weaponDropType = 3;
/// The row that marks the box of the level-up skills.
inline constexpr int32_t pveLevelUpSkillBoxId = 15000000;

/// The path of an animator controller, ahead of its name.
inline constexpr const char* acPath = "Prefab/Avatars/AnimatorController/AC_";
inline constexpr const char* onGroundEffectPath = "Prefab/GFX/Game/GFX_Common_LandDust_001";
inline constexpr const char* moveWindEffectPath = "PrefabManagement/High/Common/GFX_MoveWind_001";
inline constexpr const char* moveDustEffectPath = "PrefabManagement/High/Common/GFX_MoveSmoke_001";
/// The sorting layer behind the battle.
inline constexpr const char* backGround = "BackGround";

/// What the systems and windows of the battle tell each other. Whoever owns a value writes it; no battle resets them.
struct SharedValues {
    /// The distance to the current aim point in metres; written by the aiming every frame.
    float AnimingDistance = 0;
    /// The middle of the screen in pixels.
    Vector2 ScreenCenter;

    /// The ratio between the stored health of an actor and the health that is shown.
    uint32_t ClientHpRatio = 1;
    /// The size of the canvas on which HUD tips and guide masks are placed.
    int32_t OriginalResolutionWidth = 1920;
    int32_t OriginalResolutionHeight = 1080;
    /// With more logic frames than this without interpolation, a remote actor jumps to its newest state.
    int32_t EntityInterpMaxSkipFrameCount = 0;

    /// Rounds spent for a shot. Unlike the others, it is 1 again after a battle.
    int32_t shootCostBulletCnt = 1;
    /// The action of death of summoned roles; -1 until it is read from the game config.
    int32_t visionDeadAction = -1;
    int32_t playerRankScore = 0;
    /// Asks the next pass of the bullet system to remove every bullet and clear the flag.
    bool isRoundOverClearBullet = false;
    /// How many charge missiles are in flight.
    int32_t alterBulletCnt = 0;
    /// For each action that creates an area: the actions that the area interrupts.
    std::map<int32_t, std::set<int32_t>> interruptAreaCreateActionIdsDic;
    /// The parsed parameter sets of each buff.
    std::map<int32_t, std::vector<std::vector<float>>> buffInfoParams;

    bool isShowFishCountDown = false;
    bool isOpenPhraseMenu = false;
    bool isDragPhraseMenu = false;

    /// The kind of the movement node that a skill runs and its force, until the next action request takes them along.
    Vector2 kLuaTmpVector24;
};

inline SharedValues& BattleValues() {
    return Runtime::State<SharedValues>();
}

}  // namespace Quillory
