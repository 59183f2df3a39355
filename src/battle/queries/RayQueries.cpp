#include "battle/queries/RayQueries.h"

#include "battle/GameLayers.h"
#include "battle/GameValues.h"
#include "core/profiling/ProfilerFactory.h"

namespace Quillory {

namespace {

/// Maximum distance of a hit in a vertical query, in metres.
constexpr float kMaxDistance = 1000;

/// Chooses among the first `count` hits in `LastQuery()`, which the caller has just stored there: returns the hit for
/// which `measure` returns the smallest value below `best`. Null if there is none.
template <class Measure>
const RaycastHit* Choose(int32_t count, float best, Measure&& measure) {
    const RaycastHit* chosen = nullptr;
    for (const RaycastHit& hit : std::span(LastQuery().raycastHits).first(count)) {
        const float value = measure(hit);
        if (value >= best) continue;
        best = value;
        chosen = &hit;
    }
    return chosen;
}

float SquaredDistance(const Vector3& a, const Vector3& b) {
    return (a - b).SquaredLength();
}

/// Stores the hits in `LastQuery()`, and returns their number.
int32_t Cast(const Vector3& from, const Vector3& direction, float length, uint32_t mask) {
    return Physics::RaycastNonAlloc(from, direction, LastQuery().raycastHits, length, {mask});
}

/// Like `Cast`, but also stores the number of hits there.
int32_t CastAndCount(const Vector3& from, const Vector3& direction, float length, uint32_t mask) {
    return LastQuery().raycastHitCount = Cast(from, direction, length, mask);
}

/// Casts a ray up or down, depending on the sign of `delta`. Stores the hit for which `measure` returns the smallest
/// value in `hitPosition`. Returns 1 if this hit is at or below the height of `position`, -1 if it is above, and 0 if
/// there is no hit.
template <class Measure>
int32_t CheckVertical(const Vector3& position, float delta, Vector3& hitPosition, Measure&& measure) {
    hitPosition = {};
    const Vector3 direction = delta > 0 ? Vector3::Up() : -Vector3::Up();
    const int32_t count = Cast(position, direction, std::abs(delta), BattleLayers()._obstacleMask);
    const RaycastHit* nearest = Choose(count, kMaxDistance, measure);
    if (!nearest) return 0;
    hitPosition = nearest->point;
    const bool isHitAbove = position.y - hitPosition.y < 0;
    return isHitAbove ? -1 : 1;
}

}  // namespace

bool IsOnGrounded(const Vector3& position, RaycastHit& raycastHit) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.Raycast");
    raycastHit = {};
    const Vector3 start = position + Vector3::Up() * _offsetHeight;
    if (!Physics::Raycast(start, -Vector3::Up(), _maxRayDist, {BattleLayers()._obstacleMask}, &raycastHit))
        return false;
    return Distance(position, raycastHit.point) <= _isInAirHeight || position.y - raycastHit.point.y < 0;
}

RaycastHit GroundBelow(const Vector3& position) {
    RaycastHit ground;
    IsOnGrounded(position, ground);
    return ground;
}

bool GetVerticalCollisionSurfaceNormal(const Vector3& position, float fVerticalDelta, Vector3& hitSurfaceNormal) {
    hitSurfaceNormal = {};
    const int32_t count =
        Cast(position + Vector3::Up() * 0.3f, -Vector3::Up(), std::abs(fVerticalDelta), BattleLayers()._obstacleMask);
    const RaycastHit* nearest = Choose(count, kMaxDistance, [](const RaycastHit& hit) { return hit.distance; });
    if (nearest) hitSurfaceNormal = nearest->normal;
    return count > 0;
}

int32_t CheckVerticalCollision(const Vector3& position, float fVerticalDelta, Vector3& raycastHitPos) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.Raycast");
    return CheckVertical(position, fVerticalDelta, raycastHitPos,
                         [&](const RaycastHit& hit) { return Distance(hit.point, position); });
}

int32_t CheckVerticalCollisionNearPlayerPos(const Vector3& playerPos, const Vector3& position, float fVerticalDelta,
                                            Vector3& raycastHitPos) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.Raycast");
    return CheckVertical(position, fVerticalDelta, raycastHitPos,
                         [&](const RaycastHit& hit) { return std::abs(hit.point.y - playerPos.y); });
}

bool IsRaycastGround(const Vector3& sourcePos, const Vector3& direction, float maxDist, const RaycastHit*& ground,
                     bool isOnlyGround) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.IsRaycastGround");
    const uint32_t mask = isOnlyGround ? BattleLayers()._groundMask : BattleLayers()._parabolaObstaclesMask;
    const int32_t count = CastAndCount(sourcePos, direction, maxDist, mask);
    ground =
        Choose(count, maxDist * maxDist, [&](const RaycastHit& hit) { return SquaredDistance(hit.point, sourcePos); });
    return count > 0;
}

bool IsTransferRaycastGround(const Vector3& sourcePos, const Vector3& PlayerPos, const Vector3& direction,
                             float maxDist, const RaycastHit*& ground) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.IsRaycastGround");
    const int32_t count = CastAndCount(sourcePos, direction, 2 * maxDist, BattleLayers()._parabolaObstaclesMask);
    ground =
        Choose(count, maxDist * maxDist, [&](const RaycastHit& hit) { return SquaredDistance(hit.point, PlayerPos); });
    return ground != nullptr;
}

bool IsRaycastBarrier(const Vector3& sourcePos, const Vector3& direction, float maxDist) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.IsRaycastBarrier");
    return CastAndCount(sourcePos, direction, maxDist, BattleLayers()._barrierMask) > 0;
}

bool IsRaycastHitObstacle(const Vector3& srcPos, const Vector3& dir, float distance) {
    return IsRaycastBarrier(srcPos, dir, distance);
}

bool IsSphereCastBarrier(const Vector3& start, float sphereRadius, const Vector3& direction, float maxDist) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.IsSphereCastBarrier");
    QueryBuffers& found = LastQuery();
    found.raycastHitCount = Physics::SphereCastNonAlloc(start, sphereRadius, direction, found.raycastHits, maxDist,
                                                        {BattleLayers()._barrierMask});
    return found.raycastHitCount > 0;
}

bool IsRaycastAny(const Vector3& sourcePos, const Vector3& direction, float maxDist, GameEntity*& entity) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.IsRaycastBarrier");
    entity = nullptr;
    const int32_t count =
        CastAndCount(sourcePos, direction, maxDist, BattleLayers()._barrierMask | BattleLayers()._shoot_PlayerMask);
    if (count == 0) return false;
    // The hits are sorted by distance.
    entity = EntityOf(LastQuery().raycastHits[0].collider);
    return true;
}

}  // namespace Quillory
