#pragma once

#include <optional>
#include <vector>

#include "engine/content/EnumNames.h"
#include "engine/math/Vector.h"
#include "engine/physics/Physics.h"

namespace Quillory {

class AnimatorComponent;
class GameEntity;

enum class PVESearchTargetType {
    STT_ForwardAreaRandom,
    STT_PickRandomEnemyPos,
    STT_RandomCircle,
    STT_GenerateFromFanArea,
    STT_PickSingleRandomEnemy,
    STT_PickTargetPosInAroundRegion,
};
ENUM_NAMES(PVESearchTargetType, "STT_ForwardAreaRandom", "STT_PickRandomEnemyPos", "STT_RandomCircle",
           "STT_GenerateFromFanArea", "STT_PickSingleRandomEnemy", "STT_PickTargetPosInAroundRegion")

enum class PVEFireSrcPosType { FSPT_RandomCircle, FSPT_ActorCenter, FSPT_TargetPosAddSrcHeight, FSPT_MuzzleRoot };
ENUM_NAMES(PVEFireSrcPosType, "FSPT_RandomCircle", "FSPT_ActorCenter", "FSPT_TargetPosAddSrcHeight", "FSPT_MuzzleRoot")

/// A leg is one straight part of a bullet's flight. `targetPos` is its end, `nextFwd` the direction of the next leg.
struct BulletLeg {
    Vector3 targetPos, nextFwd;
};

/// Start points, directions and targets of shots in the monster mode. Angles are in degrees.
namespace PVE2GamePlayUtils {

inline Vector3 AtHeight(const Vector3& v, float y) {
    return {v.x, y, v.z};
}
inline Vector3 Horizontal(const Vector3& v) {
    return AtHeight(v, 0);
}
Vector3 Rotated(const Vector3& direction, float degrees, const Vector3& axis = Vector3::Up());
/// Returns the angle of one shot in a fan of `count` shots, which are evenly spread over `angle`. 0 for a single shot.
float FanAngle(float angle, int32_t count, int32_t index);
/// Returns the nearest surface whose front side the ray hits. Ignores surfaces that touch the start of the ray or are
/// parallel to it.
std::optional<RaycastHit> ObstacleAhead(const Vector3& from, const Vector3& direction, float length,
                                        bool isOnlyGround = false);
/// Moves a point vertically onto the ground. The search starts `fromAbove` metres above the point, and covers 30 m.
/// Returns the point itself if there is no ground.
Vector3 SnapToGround(const Vector3& point, float fromAbove);

/// Sets the animator's blend parameters for walking.
void SetAnimatorParams(const Vector3& velocity, const Vector3& forward, AnimatorComponent& animator);

/// Returns a random point to aim at. Only supports `STT_RandomCircle` and `STT_ForwardAreaRandom`. For other types,
/// logs a warning and returns zero.
Vector3 GetTargetPos(PVESearchTargetType type, const Vector3& forward, const Vector3& source, float radius);
/// Replaces the contents of `directions` with `bulletCount` directions within a fan of `fireAngle` degrees. They are
/// evenly spaced, or chosen randomly if `random` is true.
void GetTargetPosList(const Vector3& forward, float fireAngle, int32_t bulletCount, std::vector<Vector3>& directions,
                      bool random);
/// Returns the starting point of a shot. Logs an error and returns nothing if `type` requires a muzzle that `weapon`
/// doesn't have.
std::optional<Vector3> GetSrcPos(PVEFireSrcPosType type, const GameEntity& weapon, const Vector3& source,
                                 const Vector3& target);
float CalculateInitialVelocity(const Vector3& start, const Vector3& target, float elevation, float gravity);

/// Returns the part of a bullet's flight up to the edge of a circle, ignoring height. Empty if the bullet doesn't fly
/// through the circle, or flies exactly through its centre.
std::optional<BulletLeg> LegToRim(const Vector3& centre, float radius, const Vector3& source, const Vector3& direction);
/// Returns the part of a bullet's flight up to the edge of a circle. If the bullet would miss the circle or fly exactly
/// through its centre, it flies to a random point on the edge instead.
BulletLeg FindRoundReboundIntersectionPoint(const Vector3& centre, float radius, const Vector3& source,
                                            const Vector3& direction);
/// Returns the part of a bullet's flight up to the wall ahead, where the bullet rebounds. If there is no wall, the
/// bullet flies until it is `range` metres from the player, and then towards a random point at that distance.
BulletLeg GetReboudBulletForwardTargetPos(const Vector3& forward, const Vector3& source, const Vector3& playerPos,
                                          float range);
/// Returns the part of a missile's flight up to the wall ahead. After that, the missile flies along the wall. If there
/// is no wall, it continues straight ahead.
BulletLeg GetChargeMissibleTurnPos(const Vector3& forward, const Vector3& source, float distance);

/// Appends the enemies of the local player within the radius, including dead ones.
void FindTargetListBySkillRadius(const Vector3& centre, float radius, std::vector<GameEntity*>& found);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
