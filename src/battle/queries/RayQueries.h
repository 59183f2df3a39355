#pragma once

#include "battle/queries/QueryBuffers.h"

/// Ray and sphere casts that find the ground, obstacles, or the target of a shot. Distances are in metres. Directions
/// needn't be normalised. Returned hits are null if nothing was hit. Copy what you need from them before you call
/// anything else: the next query overwrites them.
namespace Quillory {

/// Returns whether the position is at most `_isInAirHeight` above the ground. `raycastHit` receives the ground below,
/// even if it is farther away. If there is no ground, `raycastHit` is empty.
bool IsOnGrounded(const Vector3& position, RaycastHit& raycastHit);
/// Returns the ground up to 200 m below a position. If there is none, the result has no collider, and its point is the
/// origin.
RaycastHit GroundBelow(const Vector3& position);
/// Finds the normal of the surface below a point. The ray starts 0.3 m above the point, and is `fVerticalDelta` metres
/// long.
bool GetVerticalCollisionSurfaceNormal(const Vector3& position, float fVerticalDelta, Vector3& hitSurfaceNormal);

/// What a vertical cast has hit: a `Ceiling` is above the start of the cast, the `Ground` is at the same height or
/// below.
enum class HitSurface : int32_t { Ceiling = -1, Nothing = 0, Ground = 1 };
/// Casts a ray up or, if `fVerticalDelta` isn't positive, down. `raycastHitPos` receives the nearest hit, or the origin
/// if there is none.
HitSurface CheckVerticalCollision(const Vector3& position, float fVerticalDelta, Vector3& raycastHitPos);
/// Casts the same ray as `CheckVerticalCollision`, but chooses the hit closest to the player's height instead of the
/// nearest hit.
HitSurface CheckVerticalCollisionNearPlayerPos(const Vector3& playerPos, const Vector3& position, float fVerticalDelta,
                                               Vector3& raycastHitPos);

/// Returns whether the ray hits the ground or a wall. If `isOnlyGround` is false, invisible walls count, too.
/// `ground` receives the nearest hit that is closer than `maxDist`.
bool IsRaycastGround(const Vector3& sourcePos, const Vector3& direction, float maxDist, const RaycastHit*& ground,
                     bool isOnlyGround);
/// Casts a ray twice as long as `maxDist`, and finds the hit nearest to the player. Returns whether that hit is within
/// `maxDist` of the player.
bool IsTransferRaycastGround(const Vector3& sourcePos, const Vector3& PlayerPos, const Vector3& direction,
                             float maxDist, const RaycastHit*& ground);

/// Returns whether the ray hits anything that blocks walking actors. `IsRaycastHitObstacle` does the same.
bool IsRaycastBarrier(const Vector3& sourcePos, const Vector3& direction, float maxDist);
bool IsRaycastHitObstacle(const Vector3& srcPos, const Vector3& dir, float distance);
/// Returns whether a moving sphere hits anything that blocks walking actors.
bool IsSphereCastBarrier(const Vector3& start, float sphereRadius, const Vector3& direction, float maxDist);
/// Returns whether the ray hits a wall or an actor. `entity` is the nearest actor, or null if a wall is nearer.
bool IsRaycastAny(const Vector3& sourcePos, const Vector3& direction, float maxDist, GameEntity*& entity);

/// Returns what a shot hits first: the nearest living actor, which is also stored in `target`, or the ground in front
/// of it, with a null `target`. A shot can hit actors of other camps and of camp 0, but never the shooter `src`. If
/// `isIgnoreCamp` is true, it can also hit actors of the same camp, except for interactive scene items. Shooters in the
/// state `XRay` can aim through the ground.
const RaycastHit* InAimingScope(const Vector3& sourcePos, const Vector3& direction, float maxDist, int32_t camp,
                                const GameEntity* src, GameEntity*& target, bool isIgnoreCamp = false);
const RaycastHit* InAimingScope(const Vector3& sourcePos, const Vector3& direction, int32_t camp, const GameEntity* src,
                                GameEntity*& target, bool isIgnoreCamp = false);
/// Returns what a shot by `shooter` hits first, an enemy or the ground. Null if it hits nothing. For the rules, see
/// `InAimingScope`.
const RaycastHit* FirstHitOfShot(const GameEntity& shooter, const Vector3& from, const Vector3& direction,
                                 float maxDistance);
/// Returns what a shot with this radius hits first. The rules are those of `InAimingScope`, except that the ground only
/// stops the shot if the shooter has no `StateComponent`.
const RaycastHit* InAimingScopeSphereCast(const Vector3& sourcePos, const Vector3& direction, float maxDist,
                                          float radius, int32_t camp, const GameEntity* src, GameEntity*& target,
                                          bool isIgnoreCamp = false);

}  // namespace Quillory
