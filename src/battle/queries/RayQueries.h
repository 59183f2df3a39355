#pragma once

#include "battle/queries/QueryBuffers.h"

/// Ray and sphere casts that find the ground, obstacles, or the target of a shot. Distances are in metres. Directions
/// needn't be normalised. Returned indices refer to `LastQuery().raycastHits`; -1 means no hit.
namespace Quillory {

/// Returns whether the position is at most `_isInAirHeight` above the ground. `raycastHit` receives the ground below,
/// even if it is farther away. If there is no ground, `raycastHit` is empty.
bool IsOnGrounded(const Vector3& position, RaycastHit& raycastHit);
/// Finds the normal of the surface below a point. The ray starts 0.3 m above the point, and is `fVerticalDelta` metres
/// long.
bool GetVerticalCollisionSurfaceNormal(const Vector3& position, float fVerticalDelta, Vector3& hitSurfaceNormal);
/// Casts a ray up or, if `fVerticalDelta` isn't positive, down. Returns 1 if the nearest hit is at or below the
/// position's height, -1 if it is above, and 0 if there is no hit.
int32_t CheckVerticalCollision(const Vector3& position, float fVerticalDelta, Vector3& raycastHitPos);
/// Casts the same ray as `CheckVerticalCollision`, but chooses the hit closest to the player's height instead of the
/// nearest hit.
int32_t CheckVerticalCollisionNearPlayerPos(const Vector3& playerPos, const Vector3& position, float fVerticalDelta,
                                            Vector3& raycastHitPos);

/// Returns whether the ray hits the ground or a wall. If `isOnlyGround` is false, invisible walls count, too.
/// `groundIndex` receives the index of the nearest hit that is closer than `maxDist`.
bool IsRaycastGround(const Vector3& sourcePos, const Vector3& direction, float maxDist, int32_t& groundIndex,
                     bool isOnlyGround);
/// Casts a ray twice as long as `maxDist`, and finds the hit nearest to the player. Returns whether that hit is within
/// `maxDist` of the player.
bool IsTransferRaycastGround(const Vector3& sourcePos, const Vector3& PlayerPos, const Vector3& direction,
                             float maxDist, int32_t& groundIndex);

/// Returns whether the ray hits anything that blocks walking actors. `IsRaycastHitObstacle` does the same.
bool IsRaycastBarrier(const Vector3& sourcePos, const Vector3& direction, float maxDist);
bool IsRaycastHitObstacle(const Vector3& srcPos, const Vector3& dir, float distance);
/// Returns whether a moving sphere hits anything that blocks walking actors.
bool IsSphereCastBarrier(const Vector3& start, float sphereRadius, const Vector3& direction, float maxDist);
/// Returns whether the ray hits a wall or an actor. `entity` is the nearest actor, or null if a wall is nearer.
bool IsRaycastAny(const Vector3& sourcePos, const Vector3& direction, float maxDist, GameEntity*& entity);

/// Finds the nearest living actor that a shot hits, and returns the index of the hit. A shot can hit actors of other
/// camps and of camp 0, but never the shooter. If `isIgnoreCamp` is true, it can also hit actors of the same camp,
/// except for interactive scene items. If the ground is in the way, `target` is null and the hit is on the ground.
/// Shooters in the state `XRay` can aim through the ground.
int32_t InAimingScope(const Vector3& sourcePos, const Vector3& direction, float maxDist, int32_t camp,
                      const GameEntity* src, GameEntity*& target, bool isIgnoreCamp);
int32_t InAimingScope(const Vector3& sourcePos, const Vector3& direction, int32_t camp, const GameEntity* src,
                      GameEntity*& gameEntity, bool isIgnoreCamp);
/// Finds the nearest living actor that a shot with this radius hits. The rules are those of `InAimingScope`, except
/// that the ground only stops the shot if the shooter has no `StateComponent`.
int32_t InAimingScopeSphereCast(const Vector3& sourcePos, const Vector3& direction, float maxDist, float radius,
                                int32_t camp, const GameEntity* src, GameEntity*& target, bool isIgnoreCamp);

}  // namespace Quillory
