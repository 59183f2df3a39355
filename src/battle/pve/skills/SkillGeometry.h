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

/// Where a straight piece of a flight ends, and the direction of the next one.
struct BulletLeg {
    Vector3 targetPos, nextFwd;
};

/// Where the shots of the monster mode start, aim and turn. Angles are degrees.
namespace PVE2GamePlayUtils {

inline Vector3 AtHeight(const Vector3& v, float y) {
    return {v.x, y, v.z};
}
inline Vector3 Horizontal(const Vector3& v) {
    return AtHeight(v, 0);
}
Vector3 Turned(const Vector3& direction, float degrees, const Vector3& axis = Vector3::Up());
/// The turn of one of so many shots that spread evenly over the angle; 0 for a single one.
float FanAngle(float angle, int32_t count, int32_t index);
/// The nearest face that stands against the ray: one on which it starts, or along which it runs, does not.
std::optional<RaycastHit> ObstacleAhead(const Vector3& from, const Vector3& direction, float length,
                                        bool isOnlyGround = false);
/// The point at the height of the ground that lies up to 30 m below it, looked for from so far above it.
Vector3 DroppedToGround(const Vector3& point, float fromAbove);

/// Sets the blend of the walking clips.
void SetAnimatorParams(const Vector3& velocity, const Vector3& forward, AnimatorComponent& animator);

/// The point to aim at, for the two types that need no enemy; else zero and a warning.
Vector3 GetTargetPos(PVESearchTargetType type, const Vector3& forward, const Vector3& source, float radius);
/// Fills the list with the directions of a fan, in place of what it held.
void GetTargetPosList(const Vector3& forward, float fireAngle, int32_t bulletCount, std::vector<Vector3>& directions,
                      bool random);
/// The point where a shot starts; none, and an error line, for a muzzle that the entity lacks.
std::optional<Vector3> GetSrcPos(PVEFireSrcPosType type, const GameEntity& weapon, const Vector3& source,
                                 const Vector3& target);
float CalculateInitialVelocity(const Vector3& start, const Vector3& target, float elevation, float gravity);

/// Where the line leaves the circle, seen from above; none when it misses it or goes through its centre.
std::optional<BulletLeg> LegToRim(const Vector3& centre, float radius, const Vector3& source, const Vector3& direction);
/// Where the line leaves the circle, with a random point of the rim in place of none.
BulletLeg FindRoundReboundIntersectionPoint(const Vector3& centre, float radius, const Vector3& source,
                                            const Vector3& direction);
/// The leg to the wall ahead and off it; else to the rim of the range around the player, and on to a random point.
BulletLeg GetReboudBulletForwardTargetPos(const Vector3& forward, const Vector3& source, const Vector3& playerPos,
                                          float range);
/// The leg to the wall ahead and along it; else straight on.
BulletLeg GetChargeMissibleTurnPos(const Vector3& forward, const Vector3& source, float distance);

/// Appends the actors of the camps against the local player, also dead ones.
void FindTargetListBySkillRadius(const Vector3& centre, float radius, std::vector<GameEntity*>& found);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
