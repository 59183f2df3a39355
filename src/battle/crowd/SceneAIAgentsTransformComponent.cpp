#include "battle/crowd/SceneAIAgentsTransformComponent.h"

#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/match/loading/BattleStart.h"
#include "battle/movement/TransformComponent.h"
#include "core/profiling/ProfilerSample.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/time/Time.h"

namespace Quillory {

void SceneAIAgentsTransformComponent::OnEntityAdded(GameEntity& entity) {
    const ProfilerSample sample("ECS.MARSSOnEntityAdd");
    const EntityRef added(&entity);
    if (std::ranges::find(mSlots, added) != mSlots.end()) return;
    const auto free = std::ranges::find_if(mSlots, [](const EntityRef& slot) { return !slot; });
    if (free != mSlots.end()) *free = added;
}

void SceneAIAgentsTransformComponent::OnEntityRemoved(const GameEntity& entity) {
    const ProfilerSample sample("ECS.MARSSOnEntityRemove");
    const auto slot = std::ranges::find(mSlots, &entity, &EntityRef::Get);
    if (slot != mSlots.end()) *slot = nullptr;
}

// The monsters themselves only move in fixed steps. In each frame, their visible models cover a part of the distance to
// them. When a monster is moved, `lerpTime` is set to the number of seconds that its model may take to follow.
//
// Runs on the main thread, because moving a transform calls the handlers of its `TransformListener`s.
void SceneAIAgentsTransformComponent::UpdateTransformJobs() {
    const ProfilerSample sample("MARSS.SyncTransform");
    const float frameTime = Time::DeltaTime();
    for (const EntityRef& slot : mSlots) {
        const GameEntity* monster = slot.Get();
        if (!monster) continue;
        const auto* visual = monster->renderTransformComponent();
        Transform* model = visual ? visual->GetRoot() : nullptr;
        TransformComponent* target = monster->transformComponent();
        if (!model || !target) continue;

        const float secondsLeft = target->lerpTime();
        const bool hasArrived = secondsLeft <= 1e-5f;
        if (hasArrived) continue;
        target->SetLerpTime(secondsLeft - frameTime);

        // When a new monster appears, `ShowMonsterAt` also places its model. It must not glide into the map from
        // outside.
        if (Crowd::IsWaitingOutsideMap(model->Position())) continue;
        const float fraction = frameTime / secondsLeft;
        model->SetPositionAndRotation(Lerp(model->Position(), target->GetPosition(), fraction),
                                      Slerp(model->Rotation(), target->GetRotation(), fraction));
    }
}

class MassAgentRenderSyncSystem final : public CommonSystem<GameEntity>, public ISetupSystem, public IExecuteSystem {
public:
    MassAgentRenderSyncSystem()
        : CommonSystem(Matcher::AllOf<RenderTransformComponent, TransformComponent, AIMassAgentComponent>()
                           .NoneOf<PVE2MonsterFallingComponent>()) {}

    void SetUp() override {
        mModels = GetSceneComponent<SceneAIAgentsTransformComponent>();
        OnEntityAdded.Add(Bind<&MassAgentRenderSyncSystem::OnAdded>(this));
        OnEntityRemoved.Add(Bind<&MassAgentRenderSyncSystem::OnRemoved>(this));
    }

    void Execute() override {
        if (count() > 0 && IsOn()) mModels->UpdateTransformJobs();
    }

private:
    bool IsOn() const { return mModels && !BattleStart::PreloadingResource(); }

    void OnAdded(Group&, GameEntity& entity, int, IComponent* component) {
        if (IsOn() && (!component || PVE2GamePlayConstant::IsLocalEntity(entity.Index())))
            mModels->OnEntityAdded(entity);
    }

    void OnRemoved(Group&, GameEntity& entity, int, IComponent*) {
        if (mModels) mModels->OnEntityRemoved(entity);
    }

    Ref<SceneAIAgentsTransformComponent> mModels;
};

REGISTER_ENTITY_COMPONENT(SceneAIAgentsTransformComponent)
REGISTER_SYSTEM(MassAgentRenderSyncSystem)

}  // namespace Quillory
