#include "battle/movement/simulation/MoveProbes.h"

#include "battle/GameLayers.h"
#include "battle/movement/MovementHelpers.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/queries/RayQueries.h"
#include "core/profiling/ProfilerFactory.h"

namespace Quillory {

namespace MoveProbes {

namespace {

struct ProbeBuffers {
    std::array<RaycastHit, 8> ms_kRayBuffer;
    std::array<Ref<Collider>, 8> ms_ColliderBuffer;
};

/// Returns the centres of the two spheres that form the player's capsule.
std::pair<Vector3, Vector3> CapsuleAt(const Vector3& feet) {
    const Vector3 lower = feet + Vector3{0, ACTOR_CAPSULE_CENTER_Y_OFFSET + ACTOR_XZ_CHECK_OFFSET, 0};
    return {lower, lower + Vector3{0, ACTOR_CAPSULE_CAST_HEIGHT, 0}};
}

/// Returns whether an obstacle blocks a horizontal step. `stepHeight` is the height from which the caller will look for
/// the ground after the step. It is increased here if the step leads along a steep slope.
bool _CheckHorizontalCollisionCapsuleCast(const GameEntity& entity, const Vector3& position, const Vector3& delta,
                                          float& stepHeight) {
    const float length = delta.Length() + ACTOR_SPHERE_CAST_RADIUS;
    Vector3 direction = delta.Normalized();
    const auto* body = entity.rigibodyComponent();
    const bool isWalking = body && body->ActorSimState == PbProtocol::EASST_Normal && !body->SimulateFreeFall;
    if (Vector3 normal; isWalking && GetVerticalCollisionSurfaceNormal(position, -GROUND_CHECK_LEN, normal)) {
        direction = AlongSurface(direction, normal);
        const float rise = std::abs(length * direction.y);
        if (rise > STEP_HEIGHT && rise > stepHeight) stepHeight = rise;
    }
    return IsCapsuleHitObstacle(position, direction, length);
}

/// Returns the hit whose point is nearest to `origin`, or null if there are no hits.
const RaycastHit* NearestHit(std::span<const RaycastHit> hits, const Vector3& origin) {
    constexpr float kMaxDistance = 1000;
    const RaycastHit* nearest = nullptr;
    float minDistance = kMaxDistance;
    for (const RaycastHit& hit : hits) {
        if (const float distance = Distance(hit.point, origin); distance < minDistance) {
            minDistance = distance;
            nearest = &hit;
        }
    }
    return nearest;
}

}  // namespace

Vector3 AlongSurface(const Vector3& direction, const Vector3& normal) {
    return Quaternion::AngleAxis(90, normal) * Cross(direction, normal).Normalized();
}

bool IsCapsuleHitObstacle(const Vector3& position, const Vector3& direction, float distance) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.CapsuleCast");
    const auto [lower, upper] = CapsuleAt(position);
    return Physics::CapsuleCastNonAlloc(lower, upper, ACTOR_CAPSULE_CAST_RADIUS, direction,
                                        Runtime::State<ProbeBuffers>().ms_kRayBuffer, distance,
                                        {BattleLayers()._barrierMask}) > 0;
}

float _handleXZCollision(const GameEntity& entity, const Vector3& position, Vector3& delta) {
    constexpr int kX = 0, kZ = 2;
    constexpr float kNoMotion = 0.00001f;
    float stepHeight = 0;
    for (const int axis : {kX, kZ}) {
        const bool movesAlongAxis = std::abs(delta[axis]) > kNoMotion;
        if (!movesAlongAxis) continue;
        Vector3 partAlongAxis;
        partAlongAxis[axis] = delta[axis];
        if (_CheckHorizontalCollisionCapsuleCast(entity, position, partAlongAxis, stepHeight)) {
            delta[axis] = 0;
            AddHitStatus(entity, PbProtocol::EPhysicsHitType_Horizontal);
        }
    }
    return stepHeight;
}

VerticalHit _CheckVerticalCollisionSphereCast(const Vector3& position, float delta) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.SphereCast");
    // When casting down, start above the ground that the player stands on.
    const Vector3 origin = delta < 0 ? position + Vector3{0, 2 * ACTOR_SPHERE_CAST_RADIUS, 0} : position;
    auto& hits = Runtime::State<ProbeBuffers>().ms_kRayBuffer;
    const int count =
        Physics::SphereCastNonAlloc(origin, ACTOR_SPHERE_CAST_RADIUS, delta > 0 ? Vector3::Up() : Vector3::Down(), hits,
                                    std::abs(delta) + ACTOR_SPHERE_CAST_RADIUS, {BattleLayers()._obstacleMask});
    const RaycastHit* nearest = NearestHit(std::span(hits).first(size_t(count)), origin);
    if (!nearest) return {};

    const bool startedInsideCollider = nearest->point == Vector3();
    if (startedInsideCollider) {
        // Cast a longer ray from higher up. The server uses the same factors.
        VerticalHit found;
        found.surface =
            CheckVerticalCollision(origin + Vector3{0, 8 * ACTOR_SPHERE_CAST_RADIUS, 0}, 10 * delta, found.point);
        return found;
    }
    const bool isAbove = origin.y - nearest->point.y < 0;
    return {isAbove ? HitSurface::Ceiling : HitSurface::Ground, nearest->point};
}

bool _checkColliderOverlap(const GameEntity& entity, const Vector3& position) {
    const auto [lower, upper] = CapsuleAt(position);
    if (Physics::OverlapCapsuleNonAlloc(lower, upper, ACTOR_CAPSULE_CAST_RADIUS,
                                        Runtime::State<ProbeBuffers>().ms_ColliderBuffer,
                                        {BattleLayers()._barrierMask}) == 0) {
        return false;
    }
    AddHitStatus(entity, PbProtocol::EPhysicsHitType_Horizontal | PbProtocol::EPhysicsHitType_VerticalBottom |
                             PbProtocol::EPhysicsHitType_VerticalTop);
    return true;
}

void _checkOverlapInYDirection(const GameEntity& entity, Vector3& position) {
    if (!_checkColliderOverlap(entity, position)) return;
    const VerticalHit top =
        _CheckVerticalCollisionSphereCast(position + Vector3{0, HEIGHT_PROBE_LEN, 0}, -2 * HEIGHT_PROBE_LEN);
    if (top.surface == HitSurface::Ground) position.y = top.point.y;
}

}  // namespace MoveProbes

}  // namespace Quillory
