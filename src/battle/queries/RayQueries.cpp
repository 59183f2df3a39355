/*
 * Answers questions about ground, walls and actors along a ray or a sphere's path. Most queries
 * fill the shared buffer of `LastQuery()` through `Cast`, and those that need one particular hit
 * pick it with `FindSmallest` and a measure of their own. A `RaycastHit` pointer handed to the
 * caller points into that buffer, so the next query invalidates it.
 */
#include "battle/queries/RayQueries.h"

#include "battle/GameLayers.h"
#include "battle/GameValues.h"
#include "core/profiling/ProfilerFactory.h"

namespace Quillory {

namespace {

/// Maximum distance of a hit in a vertical query, in metres.
constexpr float kMaxDistance = 1000;

/// Returns the hit for which `measure` returns the smallest value. Null if no value is below `limit`.
template <class Measure>
const RaycastHit* FindSmallest(std::span<const RaycastHit> hits, float limit, Measure&& measure) {
    // The comparison is strict, so a value equal to the limit is rejected, and of two equal values
    // the earlier hit is kept.
    const RaycastHit* chosen = nullptr;
    float smallest = limit;
    for (const RaycastHit& hit : hits) {
        const float value = measure(hit);
        if (value >= smallest) continue;
        smallest = value;
        chosen = &hit;
    }
    return chosen;
}

float SquaredDistance(const Vector3& a, const Vector3& b) {
    return (a - b).SquaredLength();
}

/// Casts a ray and returns its hits, sorted by distance. They are only valid until the next query.
std::span<const RaycastHit> Cast(const Vector3& from, const Vector3& direction, float length, uint32_t mask) {
    QueryBuffers& found = LastQuery();
    // The buffer takes at most 10 hits. The count must be stored before `Hits()` is called, which
    // uses it to cut off entries left from earlier queries.
    found.raycastHitCount = Physics::RaycastNonAlloc(from, direction, found.raycastHits, length, {mask});
    return found.Hits();
}

/// Casts a ray up or, if `delta` isn't positive, down. Chooses the hit for which `measure` returns the smallest value,
/// and stores its position in `hitPosition`.
template <class Measure>
HitSurface CheckVertical(const Vector3& position, float delta, Vector3& hitPosition, Measure&& measure) {
    // Callers get the zero vector if nothing is hit, not a position from an earlier call.
    hitPosition = {};
    const Vector3 direction = delta > 0 ? Vector3::Up() : -Vector3::Up();
    const auto hits = Cast(position, direction, std::abs(delta), BattleLayers()._obstacleMask);
    const RaycastHit* chosen = FindSmallest(hits, kMaxDistance, measure);
    if (!chosen) return HitSurface::Nothing;
    hitPosition = chosen->point;
    // The side is derived from the heights: from y = 1, a hit at 2.5 gives -1.5 and is a ceiling,
    // while a hit at 0 gives 1 and is ground.
    return position.y - hitPosition.y < 0 ? HitSurface::Ceiling : HitSurface::Ground;
}

}  // namespace

bool IsOnGrounded(const Vector3& position, RaycastHit& raycastHit) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.Raycast");
    raycastHit = {};
    // Starting higher lets the ray find the surface even if the position is slightly below it.
    const Vector3 start = position + Vector3::Up() * _offsetHeight;
    if (!Physics::Raycast(start, -Vector3::Up(), _maxRayDist, {BattleLayers()._obstacleMask}, &raycastHit))
        return false;
    // A surface above the position counts as ground at any distance within the ray. The hit stays
    // filled in if the result is false because the ground is too far below.
    return Distance(position, raycastHit.point) <= _isInAirHeight || position.y - raycastHit.point.y < 0;
}

RaycastHit GroundBelow(const Vector3& position) {
    RaycastHit ground;
    // The result is ignored on purpose, as the ground is also wanted for an actor in the air. The
    // hit is empty if the ray finds nothing.
    IsOnGrounded(position, ground);
    return ground;
}

bool GetVerticalCollisionSurfaceNormal(const Vector3& position, float fVerticalDelta, Vector3& hitSurfaceNormal) {
    hitSurfaceNormal = {};
    // The ray leads down whatever the sign of the delta. As it starts 0.3 m higher, a delta of -2
    // reaches 1.7 m below the position.
    const auto hits =
        Cast(position + Vector3::Up() * 0.3f, -Vector3::Up(), std::abs(fVerticalDelta), BattleLayers()._obstacleMask);
    const RaycastHit* nearest = FindSmallest(hits, kMaxDistance, [](const RaycastHit& hit) { return hit.distance; });
    if (nearest) hitSurfaceNormal = nearest->normal;
    return !hits.empty();
}

HitSurface CheckVerticalCollision(const Vector3& position, float fVerticalDelta, Vector3& raycastHitPos) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.Raycast");
    return CheckVertical(position, fVerticalDelta, raycastHitPos,
                         [&](const RaycastHit& hit) { return Distance(hit.point, position); });
}

HitSurface CheckVerticalCollisionNearPlayerPos(const Vector3& playerPos, const Vector3& position, float fVerticalDelta,
                                               Vector3& raycastHitPos) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.Raycast");
    // Measures from the player's height instead of the start of the ray, so that a ray from far
    // above can pass over a roof and choose the floor the player is on.
    return CheckVertical(position, fVerticalDelta, raycastHitPos,
                         [&](const RaycastHit& hit) { return std::abs(hit.point.y - playerPos.y); });
}

bool IsRaycastGround(const Vector3& sourcePos, const Vector3& direction, float maxDist, const RaycastHit*& ground,
                     bool isOnlyGround) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.IsRaycastGround");
    const uint32_t mask = isOnlyGround ? BattleLayers()._groundMask : BattleLayers()._parabolaObstaclesMask;
    const auto hits = Cast(sourcePos, direction, maxDist, mask);
    // The limit is squared like the measure. A hit exactly at `maxDist` isn't chosen, so the
    // function can return true while `ground` is null.
    ground = FindSmallest(hits, maxDist * maxDist,
                          [&](const RaycastHit& hit) { return SquaredDistance(hit.point, sourcePos); });
    return !hits.empty();
}

bool IsTransferRaycastGround(const Vector3& sourcePos, const Vector3& PlayerPos, const Vector3& direction,
                             float maxDist, const RaycastHit*& ground) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.IsRaycastGround");
    // The ray is twice as long as `maxDist`, but a hit counts only if it is less than `maxDist`
    // from the player. Unlike in `IsRaycastGround`, the result is true only if `ground` is set.
    const auto hits = Cast(sourcePos, direction, 2 * maxDist, BattleLayers()._parabolaObstaclesMask);
    ground = FindSmallest(hits, maxDist * maxDist,
                          [&](const RaycastHit& hit) { return SquaredDistance(hit.point, PlayerPos); });
    return ground != nullptr;
}

bool IsRaycastBarrier(const Vector3& sourcePos, const Vector3& direction, float maxDist) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.IsRaycastBarrier");
    return !Cast(sourcePos, direction, maxDist, BattleLayers()._barrierMask).empty();
}

bool IsRaycastHitObstacle(const Vector3& srcPos, const Vector3& dir, float distance) {
    return IsRaycastBarrier(srcPos, dir, distance);
}

bool IsSphereCastBarrier(const Vector3& start, float sphereRadius, const Vector3& direction, float maxDist) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.IsSphereCastBarrier");
    QueryBuffers& found = LastQuery();
    // Shares the buffer with the rays, so this too overwrites the hits of an earlier query.
    found.raycastHitCount = Physics::SphereCastNonAlloc(start, sphereRadius, direction, found.raycastHits, maxDist,
                                                        {BattleLayers()._barrierMask});
    return found.raycastHitCount > 0;
}

bool IsRaycastAny(const Vector3& sourcePos, const Vector3& direction, float maxDist, GameEntity*& entity) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.IsRaycastBarrier");
    entity = nullptr;
    const auto hits =
        Cast(sourcePos, direction, maxDist, BattleLayers()._barrierMask | BattleLayers()._shoot_PlayerMask);
    if (hits.empty()) return false;
    entity = EntityOf(hits.front().collider);
    return true;
}

}  // namespace Quillory
