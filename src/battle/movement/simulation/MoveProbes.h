#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;

/// What the simulation asks of the scene. The server asks the same, so every number here is shared with it. In metres.
namespace MoveProbes {

/// The highest drop in metres that the player follows without falling.
inline constexpr float STEP_HEIGHT = 0.3f;
inline constexpr float GROUND_CHECK_LEN = 30;
/// Vertical probes in the air: the shortest, that without vertical motion, what a fast fall adds, the start of a rise.
inline constexpr float UPPER_OFFSET = 0.25f, HEIGHT_PROBE_LEN = 1.5f, Y_CHECK_OFFSET = 0.05f, UP_CHECK_OFFSET = 0.6f;
inline constexpr float ACTOR_SPHERE_CAST_RADIUS = 0.1f;
/// The capsule that stands for the player's body, in metres; it reaches from 0.20 to 0.88 above the feet.
inline constexpr float ACTOR_CAPSULE_CAST_HEIGHT = 0.48f, ACTOR_CAPSULE_CAST_RADIUS = 0.1f;
inline constexpr float ACTOR_CAPSULE_CENTER_Y_OFFSET = 0.21f, ACTOR_XZ_CHECK_OFFSET = 0.09f;

enum class Met { Ceiling = -1, Nothing = 0, Ground = 1 };
struct VerticalHit {
    Met met = Met::Nothing;
    Vector3 point;
};

/// The direction laid onto a surface, of length 1.
Vector3 AlongSurface(const Vector3& direction, const Vector3& normal);
bool IsCapsuleHitObstacle(const Vector3& position, const Vector3& direction, float distance);
/// Takes x or z out of the step where that axis alone is blocked, so that he slides along walls. Gives the rise of a
/// slope that is more than `STEP_HEIGHT`, or 0.
float _handleXZCollision(const GameEntity& entity, const Vector3& position, Vector3& delta);
/// Looks up for a positive delta, in metres, else down.
VerticalHit _CheckVerticalCollisionSphereCast(const Vector3& position, float delta);
/// Whether the player would be stuck there; that counts as a hit from all sides.
bool _checkColliderOverlap(const GameEntity& entity, const Vector3& position);
/// Lifts the position onto what the player is stuck in.
void _checkOverlapInYDirection(const GameEntity& entity, Vector3& position);

}  // namespace MoveProbes

}  // namespace Quillory
