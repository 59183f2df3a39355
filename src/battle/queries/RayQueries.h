#pragma once

#include "battle/queries/QueryBuffers.h"

/// Questions along a line: what one stands on, what blocks the way, whom a shot hits. Positions and lengths are in
/// metres, directions need no length of 1. A hit index points into `Found().raycastHits` and is -1 for none.
namespace Quillory {

/// Whether the ground is at most `_isInAirHeight` below the position, or just above it. The hit is that of the ground
/// at any depth, and zero without one.
bool IsOnGrounded(const Vector3& position, RaycastHit& raycastHit);
/// The normal of what lies below a point. Looks down from a little above it; the length is that of the delta.
bool GetVerticalCollisionSurfaceNormal(const Vector3& position, float fVerticalDelta, Vector3& hitSurfaceNormal);
/// Looks up for a positive delta, else down. 1 if the nearest hit lies at or below the position, -1 above, 0 for none.
int32_t CheckVerticalCollision(const Vector3& position, float fVerticalDelta, Vector3& raycastHitPos);
/// Looks up or down as `CheckVerticalCollision` does, for the hit whose height is nearest to the player's.
int32_t CheckVerticalCollisionNearPlayerPos(const Vector3& playerPos, const Vector3& position, float fVerticalDelta,
                                            Vector3& raycastHitPos);

/// Whether anything is hit; the index is that of the nearest hit closer than `maxDist`.
bool IsRaycastGround(const Vector3& sourcePos, const Vector3& direction, float maxDist, int32_t& groundIndex,
                     bool isOnlyGround);
/// Looks twice as far for the ground nearest to the player, within `maxDist` of the player.
bool IsTransferRaycastGround(const Vector3& sourcePos, const Vector3& PlayerPos, const Vector3& direction,
                             float maxDist, int32_t& groundIndex);

bool IsRaycastBarrier(const Vector3& sourcePos, const Vector3& direction, float maxDist);
bool IsRaycastHitObstacle(const Vector3& srcPos, const Vector3& dir, float distance);
bool IsSphereCastBarrier(const Vector3& start, float sphereRadius, const Vector3& direction, float maxDist);
/// Whether a barrier or an actor is hit; the entity of the nearest hit is none for a wall.
bool IsRaycastAny(const Vector3& sourcePos, const Vector3& direction, float maxDist, GameEntity*& entity);

/// The nearest living actor that a shot can hit, and the index of its hit. Camps hit each other and camp 0 itself too,
/// unless camps are ignored; nobody hits himself. Ground in front of the actor takes its place, without a target,
/// except for a shooter in state `XRay`.
int32_t InAimingScope(const Vector3& sourcePos, const Vector3& direction, float maxDist, int32_t camp,
                      const GameEntity* src, GameEntity*& target, bool isIgnoreCamp);
int32_t InAimingScope(const Vector3& sourcePos, const Vector3& direction, int32_t camp, const GameEntity* src,
                      GameEntity*& gameEntity, bool isIgnoreCamp);
/// Aims a thick shot as `InAimingScope` does. It passes the ground for every shooter with a `StateComponent`.
int32_t InAimingScopeSphereCast(const Vector3& sourcePos, const Vector3& direction, float maxDist, float radius,
                                int32_t camp, const GameEntity* src, GameEntity*& target, bool isIgnoreCamp);

}  // namespace Quillory
