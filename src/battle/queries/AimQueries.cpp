#include "battle/ActorHelpers.h"
#include "battle/GameLayers.h"
#include "battle/GameValues.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/queries/RayQueries.h"
#include "core/profiling/ProfilerFactory.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

struct Shot {
    const Vector3& from;
    const Vector3& direction;
    float length;
    float radius;
    int32_t camp;
    const GameEntity* shooter;
    bool ignoreCamp;
};

bool CanBeShot(const GameEntity* entity, const Shot& shot) {
    if (!entity || entity == shot.shooter || entity->BeDestory()) return false;
    const auto* actor = entity->actorDataComponent();
    const auto* state = entity->stateComponent();
    if (!actor || !state || state->HaveState(State::Dead)) return false;
    // Even a shot that ignores camps never hits an interactive scene item of the shooter's own camp.
    const bool isLimitedToFoes = !shot.ignoreCamp || actor->actorType == PbProtocol::EActorType_SceneInteractionItem;
    return !isLimitedToFoes || actor->IsFoeOf(shot.camp);
}

/// Returns the index of the nearest hit on a valid target, or -1.
int32_t ChooseTarget(const Shot& shot) {
    QueryBuffers& found = LastQuery();
    int32_t chosen = -1;
    float best = shot.length;
    for (int32_t i = 0; i < found.raycastHitCount; ++i) {
        RaycastHit& hit = found.raycastHits[i];
        if (!CanBeShot(EntityOf(hit.collider), shot)) continue;
        // A sphere cast that starts inside the target has no hit point, so use the start position.
        if (hit.distance == 0) hit.point = shot.from;
        const float distance = Distance(hit.point, shot.from);
        if (distance >= best) continue;
        best = distance;
        chosen = i;
    }
    return chosen;
}

/// Finds the target of a shot; for the results, see `InAimingScope`. `canAimThroughGround(state)` returns whether the
/// ground doesn't protect the target. `state` is the shooter's state component, which may be null.
template <class CanAimThroughGround>
const RaycastHit* Aim(const Shot& shot, GameEntity*& target, CanAimThroughGround&& canAimThroughGround) {
    QueryBuffers& found = LastQuery();
    found.raycastHitCount = Physics::SphereCastNonAlloc(shot.from, shot.radius, shot.direction, found.raycastHits,
                                                        shot.length, {BattleLayers()._shoot_PlayerMask});
    const int32_t chosen = ChooseTarget(shot);
    const bool hasTarget = chosen >= 0;
    // Copy the hit, because the next query overwrites the buffer.
    const RaycastHit hit = hasTarget ? found.raycastHits[chosen] : RaycastHit();

    // Check whether the ground is in the way.
    const float maxGroundDistance = (hasTarget ? Distance(hit.point, shot.from) : shot.length) + shot.radius;
    const RaycastHit* ground = nullptr;
    const bool hitsGround =
        IsRaycastGround(shot.from, shot.direction, maxGroundDistance, ground, /*isOnlyGround=*/true);
    target = nullptr;
    if (!hasTarget) return ground;
    if (hitsGround && !canAimThroughGround(shot.shooter ? shot.shooter->stateComponent() : nullptr)) return ground;

    // Put the hit back into the buffer, because the returned pointer refers to it. The other hits in the buffer are
    // those of the ground.
    found.raycastHits[chosen] = hit;
    found.raycastHitCount = std::max(found.raycastHitCount, chosen + 1);
    target = EntityOf(hit.collider);
    return &found.raycastHits[chosen];
}

}  // namespace

const RaycastHit* InAimingScope(const Vector3& sourcePos, const Vector3& direction, float maxDist, int32_t camp,
                                const GameEntity* src, GameEntity*& target, bool isIgnoreCamp) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.InAimingScope");
    return Aim({sourcePos, direction, maxDist, /*radius=*/0, camp, src, isIgnoreCamp}, target,
               [](const StateComponent* state) { return state && state->HaveState(State::XRay); });
}

const RaycastHit* InAimingScope(const Vector3& sourcePos, const Vector3& direction, int32_t camp, const GameEntity* src,
                                GameEntity*& target, bool isIgnoreCamp) {
    return InAimingScope(sourcePos, direction, _maxRayDist, camp, src, target, isIgnoreCamp);
}

const RaycastHit* FirstHitOfShot(const GameEntity& shooter, const Vector3& from, const Vector3& direction,
                                 float maxDistance) {
    GameEntity* unusedTarget = nullptr;
    return InAimingScope(from, direction, maxDistance, CampOf(shooter), &shooter, unusedTarget);
}

const RaycastHit* InAimingScopeSphereCast(const Vector3& sourcePos, const Vector3& direction, float maxDist,
                                          float radius, int32_t camp, const GameEntity* src, GameEntity*& target,
                                          bool isIgnoreCamp) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.InAimingScopeSphereCast");
    return Aim({sourcePos, direction, maxDist, radius, camp, src, isIgnoreCamp}, target,
               [](const StateComponent* state) { return state != nullptr; });
}

}  // namespace Quillory
