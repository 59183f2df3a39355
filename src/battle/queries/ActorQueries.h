#pragma once

#include "battle/queries/QueryBuffers.h"

/// Which actors stand around a point, and which of them to aim at. Positions and lengths are in metres, angles in
/// degrees. Lists stand in `Found().targets` and last until the next overlap.
namespace Quillory {

/// Finds actors of other camps, and of none (0), that no ground hides. Dead ones count while their colliders are there.
std::span<const EntityRef> OverlapSphereWithPlayer(const Vector3& sourcePos, float radius, int32_t camp);
/// Finds actors as `OverlapSphereWithPlayer` does, and those outside every camp (-1).
std::span<const EntityRef> OverlapSphereWithPlayerNotReturn(const Vector3& sourcePos, float radius, int32_t camp);
/// The first one around the point whom the actor's camp has for an enemy. An actor of no camp is not his own.
GameEntity* EnemyNear(const GameEntity& actor, const Vector3& position, float radius);
/// Finds actors in front of the source, over the length; on request also behind walls.
std::span<const EntityRef> OverlapCapsuleWithPlayer(const Vector3& sourcePos, float length, float radius, int32_t camp,
                                                    const GameEntity& src, bool throughWall);

/// The target that aiming snaps to in the PVE mode; none when nobody stands ahead.
GameEntity* OverlapSphereWithPlayerReturnOne(const Vector3& sourcePos, const Vector3& forward, float radius,
                                             int32_t camp, const GameEntity& src, float threshold,
                                             const Vector3& camPos);
/// The better one of two: nobody behind the camera's facing, then the one inside the threshold, then the one straight
/// ahead, then the nearer.
GameEntity* _sortPveAimTarget(const GameEntity& source, const Vector3& forward, GameEntity* cacheTarget,
                              GameEntity* target, float threshold, const Vector3& camPos);

/// Marks the actors near the middle of the screen as locked on and puts them into `Found().screenTargets`; gives their
/// number. The screen distance is in pixels of a screen 1080 high.
int32_t OverlapScreenWithPlayerReturnCnt(const GameEntity& localPlayer, const Vector3& srcPos, float maxDistance,
                                         float maxScreenDistance, bool bRayCastCheck, bool onlyMinDistance);

/// Whether the enemy stands in the fan that the source hits, with no other enemy in between. Without a range or an
/// angle those of the source's weapon hold.
bool InAimingScopeFan(const GameEntity& src, const GameEntity& dest, float range, float angel);
bool IsEnemyCache(const GameEntity& srcEnt, const GameEntity& targetEnt);

}  // namespace Quillory
