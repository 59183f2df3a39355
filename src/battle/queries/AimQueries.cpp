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
    const bool campCounts = !shot.ignoreCamp || actor->actorType == PbProtocol::EActorType_SceneInteractionItem;
    return !campCounts || actor->IsFoeOf(shot.camp);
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

template <class Passes>
int32_t Aim(const Shot& shot, GameEntity*& target, Passes&& passesGround) {
    QueryBuffers& found = LastQuery();
    found.raycastHitCount = Physics::SphereCastNonAlloc(shot.from, shot.radius, shot.direction, found.raycastHits,
                                                        shot.length, {BattleLayers()._shoot_PlayerMask});
    const int32_t chosen = ChooseTarget(shot);
    const RaycastHit hit = chosen < 0 ? RaycastHit() : found.raycastHits[chosen];
    const float clear = (chosen < 0 ? shot.length : Distance(hit.point, shot.from)) + shot.radius;
    int32_t groundIndex = -1;
    const bool hitsGround = IsRaycastGround(shot.from, shot.direction, clear, groundIndex, true);
    target = nullptr;
    if (chosen < 0 || (hitsGround && !passesGround(shot.shooter ? shot.shooter->stateComponent() : nullptr))) {
        return groundIndex;
    }
    // The ground ray has overwritten the buffer, so restore the hit.
    found.raycastHits[chosen] = hit;
    found.raycastHitCount = std::max(found.raycastHitCount, chosen + 1);
    target = EntityOf(hit.collider);
    return chosen;
}

}  // namespace

int32_t InAimingScope(const Vector3& sourcePos, const Vector3& direction, float maxDist, int32_t camp,
                      const GameEntity* src, GameEntity*& target, bool isIgnoreCamp) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.InAimingScope");
    return Aim({sourcePos, direction, maxDist, 0, camp, src, isIgnoreCamp}, target,
               [](const StateComponent* state) { return state && state->HaveState(State::XRay); });
}

int32_t InAimingScope(const Vector3& sourcePos, const Vector3& direction, int32_t camp, const GameEntity* src,
                      GameEntity*& gameEntity, bool isIgnoreCamp) {
    return InAimingScope(sourcePos, direction, _maxRayDist, camp, src, gameEntity, isIgnoreCamp);
}

int32_t InAimingScopeSphereCast(const Vector3& sourcePos, const Vector3& direction, float maxDist, float radius,
                                int32_t camp, const GameEntity* src, GameEntity*& target, bool isIgnoreCamp) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.InAimingScopeSphereCast");
    return Aim({sourcePos, direction, maxDist, radius, camp, src, isIgnoreCamp}, target,
               [](const StateComponent* state) { return state != nullptr; });
}

}  // namespace Quillory
