#include "battle/BattleHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/movement/input/InputStateComponent.h"
#include "battle/movement/input/PlayerInput.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// Turns the view as the player drags, and adds the new view direction to the next move. Only active in the new sync
/// mode (see docs/movement.md).
class ViewInputSampleSystem final : public CommonSystem<GameEntity>, public IInitializeSystem, public IExecuteSystem {
public:
    ViewInputSampleSystem()
        : CommonSystem(Matcher::AllOf<InputComponent, InputStateComponent, ClientMoveListComponent, TransformComponent,
                                      ForwardComponent, LocalControlComponent>()) {}

    void Initialize() override { OperatorControllerNew::ReadSensitiveSwitch(); }

    void Execute() override {
        if (!IsNewSyncMode()) return;
        for (GameEntity& entity : GetEntities()) {
            if (!PlayerInput::IsControlled(entity)) continue;
            InputStateComponent& next = *entity.inputStateComponent();
            const ForwardComponent& forward = *entity.forwardComponent();
            const Vector3 before = forward.GetRotation() * Vector3::Forward();
            const bool isTurning = TurnView(entity).Length() > 0.00001f;
            next.PendingViewInput = isTurning ? forward.GetEulerAngle() : Vector3();
            if (isTurning) TurnModel(entity, before, forward.GetRotation() * Vector3::Forward());
        }
    }

private:
    /// Turns the model in the same frame as the view, because `CameraSystem` runs next and follows the model. Does
    /// nothing if the model wasn't facing in the view direction: in that case, something else is turning the model.
    static void TurnModel(const GameEntity& entity, const Vector3& from, const Vector3& to) {
        auto* visual = entity.renderTransformComponent();
        if (!visual || visual->modelState != RenderModelState::Normal) return;
        if (Angle(visual->GetForward(), from) < 0.1f) visual->SetForward(to);
    }

    /// Turns the view by the player's drag. Returns the rotation in degrees.
    static Vector3 TurnView(GameEntity& entity) {
        auto& controller = OperatorControllerNew::Instance();
        const Vector2 delta = PlayerInput::ScreenDelta();
        if (delta.Length() < controller._RotInitLen) return {};
        if (delta != Vector2() && PlayerInput::IsInAutoBattle(entity)) SetAutoBattle(false);
        return OperatorControllerNew::ProcessViewInput(entity, delta);
    }
};

REGISTER_SYSTEM(ViewInputSampleSystem)

}  // namespace Quillory
