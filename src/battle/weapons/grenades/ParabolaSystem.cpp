#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/animation/MeshAnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/grenades/ParabolaComponent.h"
#include "core/events/EventDefine.h"
#include "core/events/Subscriptions.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/time/Time.h"

namespace Quillory {

/// Moves thrown entities. They hang in the air while the battle is paused.
class ParabolaSystem final : public CommonSystem<GameEntity>,
                             public ISetupSystem,
                             public IExecuteSystem,
                             public IOnPauseFixedUpdateSystem {
public:
    ParabolaSystem() : CommonSystem(Matcher::AllOf<ParabolaComponent, TransformComponent>()) {}

    void SetUp() override { mEvents.Listen(Quillory_ECS_UI_FightGamePause, Bind<&ParabolaSystem::OnPause>(this)); }

    void Execute() override {
        if (bGamePause) return;
        for (GameEntity& entity : GetEntities()) {
            ParabolaComponent& flight = *entity.parabolaComponent();
            if (flight.m_bEnd) {
                if (flight.m_bRemoveAtEnd) entity.RemoveComponent<ParabolaComponent>();
                continue;
            }
            if (flight.eSimType == ParabolaSimType::RealTimePhysics) FollowBody(entity, flight);
            else FollowPath(entity, flight);
        }
    }

    void OnPauseFixedUpdate() override {
        for (GameEntity& entity : GetEntities()) entity.parabolaComponent()->m_fStartTime += Time::FixedDeltaTime();
    }

private:
    void OnPause(const Event& event) {
        if (!event.evtParam) return;
        bGamePause = event.evtParam->bParam;
        for (GameEntity& entity : GetEntities()) entity.parabolaComponent()->OnGamePause(bGamePause);
    }

    static void Place(const GameEntity& entity, const Vector3& position) {
        entity.transformComponent()->SetPosition(position);
        if (auto* visual = entity.renderTransformComponent()) visual->SetPosition(position);
    }

    static void FollowPath(const GameEntity& entity, ParabolaComponent& flight) {
        TransformComponent& transform = *entity.transformComponent();
        const Vector3 before = transform.GetPosition();
        Place(entity, flight.UpdateCurvePos());
        if (flight.m_bSetForward) transform.SetForward((transform.GetPosition() - before).Normalized());
    }

    static void FollowBody(const GameEntity& entity, ParabolaComponent& flight) {
        Place(entity, flight.UpdatePhysicsSimPos());
        entity.transformComponent()->SetLerpTime(0);
        if (!flight.m_bEnd || entity.HasComponent<PVE2MonsterFallingComponent>()) return;
        if (auto* animator = entity.meshAnimatorComponent())
            animator->PlayDirectAnim(PVE2GamePlayConstant::MeshAnimFallEnd_1);
    }

    Subscriptions mEvents;
    bool bGamePause = false;
};

REGISTER_SYSTEM(ParabolaSystem)

}  // namespace Quillory
