#pragma once

#include "battle/queries/QueryBuffers.h"

/// Finds actors around a point, and chooses which of them to aim at. Distances are in metres, angles in degrees.
/// Returned lists are in `LastQuery().targets`, and valid until the next overlap query.
namespace Quillory {

/// Returns the actors in a sphere that belong to another camp or to camp 0, and aren't hidden by the ground. Includes
/// dead actors that still have colliders.
std::span<const EntityRef> OverlapSphereWithPlayer(const Vector3& sourcePos, float radius, int32_t camp);
/// Returns the same actors as `OverlapSphereWithPlayer`, and also those without a camp (-1).
std::span<const EntityRef> OverlapSphereWithPlayerNotReturn(const Vector3& sourcePos, float radius, int32_t camp);
/// Returns the first enemy in a sphere, or null. Never returns the actor itself.
GameEntity* EnemyNear(const GameEntity& actor, const Vector3& position, float radius);
/// Returns the actors in a capsule in front of `src` that belong to another camp, to camp 0 or to no camp (-1). Actors
/// hidden by the ground are only included if `throughWall` is true.
std::span<const EntityRef> OverlapCapsuleWithPlayer(const Vector3& sourcePos, float length, float radius, int32_t camp,
                                                    const GameEntity& src, bool throughWall);

/// Returns the target that aiming snaps to in the monster mode. Null if none is in front of the camera.
GameEntity* OverlapSphereWithPlayerReturnOne(const Vector3& sourcePos, const Vector3& forward, float radius,
                                             int32_t camp, const GameEntity& src, float threshold,
                                             const Vector3& camPos);
/// Returns the better of two targets. Prefers a target within `threshold` metres, then one straight ahead, then the
/// nearer one. Ignores `target` if it is behind the camera.
GameEntity* _sortPveAimTarget(const GameEntity& source, const Vector3& forward, GameEntity* cacheTarget,
                              GameEntity* target, float threshold, const Vector3& camPos);

/// Locks on to the enemies near the centre of the screen, stores them in `LastQuery().screenTargets` and returns their
/// number. `maxScreenDistance` is in pixels on a screen that is 1080 pixels high.
int32_t OverlapScreenWithPlayerReturnCnt(const GameEntity& localPlayer, const Vector3& srcPos, float maxDistance,
                                         float maxScreenDistance, bool bRayCastCheck, bool onlyMinDistance);

/// Returns whether `src` can hit the enemy `dest`: `dest` must be in the sector in front of `src`, with no other enemy
/// in between. If `range` or `angel` is 0, uses the weapon's value.
bool InAimingScopeFan(const GameEntity& src, const GameEntity& dest, float range, float angel);
/// Returns whether `targetEnt` can be hurt and is an enemy of `srcEnt`.
bool IsEnemyCache(const GameEntity& srcEnt, const GameEntity& targetEnt);

}  // namespace Quillory
