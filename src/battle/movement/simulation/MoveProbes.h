#pragma once

#include "battle/queries/RayQueries.h"

namespace Quillory {

class GameEntity;

/// Physics queries of the simulation. The server makes the same queries with the same values, so don't change them. All
/// lengths are in metres.
namespace MoveProbes {

/// Maximum height of a step that the player can walk down without falling.
inline constexpr float STEP_HEIGHT = 0.3f;
inline constexpr float GROUND_CHECK_LEN = 30;
/// Minimum length of the sphere cast that looks for the ground or a ceiling while the player is in the air.
inline constexpr float UPPER_OFFSET = 0.25f;
/// Length of the downward cast for a player in the air who moves neither up nor down.
inline constexpr float HEIGHT_PROBE_LEN = 1.5f;
/// Extra length of the downward cast for a player who is falling fast.
inline constexpr float Y_CHECK_OFFSET = 0.05f;
/// Height above the feet at which the upward cast starts for a player who is rising.
inline constexpr float UP_CHECK_OFFSET = 0.6f;
inline constexpr float ACTOR_SPHERE_CAST_RADIUS = 0.1f;
/// The capsule that represents the player's body. It reaches from 0.20 m to 0.88 m above the feet.
inline constexpr float ACTOR_CAPSULE_CAST_HEIGHT = 0.48f, ACTOR_CAPSULE_CAST_RADIUS = 0.1f;
inline constexpr float ACTOR_CAPSULE_CENTER_Y_OFFSET = 0.21f, ACTOR_XZ_CHECK_OFFSET = 0.09f;

struct VerticalHit {
    HitSurface surface = HitSurface::Nothing;
    Vector3 point;
};

/// Projects a direction onto a surface. The result has a length of 1.
Vector3 AlongSurface(const Vector3& direction, const Vector3& normal);
bool IsCapsuleHitObstacle(const Vector3& position, const Vector3& direction, float distance);
/// Sets x or z of the step to 0 if movement along that axis is blocked, so that the player slides along walls. Returns
/// the rise of a slope if it exceeds `STEP_HEIGHT`, otherwise 0.
float _handleXZCollision(const GameEntity& entity, const Vector3& position, Vector3& delta);
/// Casts up if `delta` is positive, otherwise down.
VerticalHit _CheckVerticalCollisionSphereCast(const Vector3& position, float delta);
/// Returns whether the player would be stuck in an obstacle at this position. If so, also calls `AddHitStatus`, as if
/// the player had hit a wall, the ground and a ceiling.
bool _checkColliderOverlap(const GameEntity& entity, const Vector3& position);
/// If the player is stuck in an obstacle, raises the position to the top of the obstacle.
void _checkOverlapInYDirection(const GameEntity& entity, Vector3& position);

}  // namespace MoveProbes

}  // namespace Quillory
