#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/combat/actor/ActorDataComponent.h"
#include "battle/combat/actor/StateComponent.h"
#include "battle/movement/ForwardComponent.h"
#include "battle/movement/TransformComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameCoreSchedule.h"
#include "ecs/world/GameSystems.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Lets what is seen of an actor follow his logic, which moves in steps.
class RenderSyncSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    RenderSyncSystem()
        : CommonSystem(Matcher::AllOf<RenderTransformComponent, TransformComponent, StateComponent>()
                           .AnyOf<VelocityComponent, ForwardComponent>()
                           .NoneOf<AIMassAgentComponent>()) {}

    void Execute() override {
        for (GameEntity& entity : GetEntities()) {
            RenderTransformComponent& shown = *entity.renderTransformComponent();
            TransformComponent& logic = *entity.transformComponent();
            if (shown.GetRoot() && logic.GetRoot()) SyncPosition(entity, shown, logic);
        }
    }

private:
    static void SyncPosition(const GameEntity& entity, RenderTransformComponent& shown, TransformComponent& logic) {
        constexpr float kParked = -4999;
        const float frame = GameCoreSchedule::frameDeltaTime();
        const float part = logic.lerpTime() > 1e-5f ? Clamp01(frame / logic.lerpTime()) : 1;
        logic.SetLerpTime(logic.lerpTime() - frame);
        if (entity.HasComponent<VelocityComponent>()) {
            if (shown.GetPosition().x < kParked || logic.GetPosition().x <= kParked) return;
            shown.SetPosition(Lerp(shown.GetPosition(), logic.GetPosition(), part));
        }
        if (const auto facing = WantedFacing(entity, shown, logic))
            shown.SetForward(Slerp(shown.GetForward(), *facing, part));
    }

    /// None while something else turns the model.
    static std::optional<Vector3> WantedFacing(const GameEntity& entity, const RenderTransformComponent& shown,
                                               const TransformComponent& logic) {
        const auto* forward = entity.forwardComponent();
        if (!forward) return logic.GetForward();
        if (shown.modelState != RenderModelState::Normal) return std::nullopt;
        const auto* actor = entity.actorDataComponent();
        if (entity.isLocalPlayer() || (actor && actor->actorType == PbProtocol::EActorType_SceneInteractionItem)) {
            if (entity.stateComponent()->HaveState(State::Follow)) return std::nullopt;
            return logic.GetForward();
        }
        if (shown.isLock) return std::nullopt;
        return Quaternion::Euler(0, forward->GetEulerAngle().y, 0) * Vector3::Forward();
    }
};

REGISTER_SYSTEM(RenderSyncSystem)

}  // namespace Quillory
