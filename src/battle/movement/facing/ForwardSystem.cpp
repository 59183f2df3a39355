#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// Each frame: an actor's root turns to his facing.
class ForwardSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    ForwardSystem()
        : CommonSystem(Matcher::AllOf<TransformComponent, ForwardComponent>().NoneOf<AIMassAgentComponent>()) {}

    void Execute() override {
        for (GameEntity& entity : GetEntities()) {
            const ForwardComponent& forward = *entity.forwardComponent();
            Vector3 angles = forward.GetEulerAngle();
            if (forward.HaveEulerContaints(EulerContaints::X)) angles.x = 0;
            if (forward.HaveEulerContaints(EulerContaints::Y)) angles.y = 0;
            entity.transformComponent()->SetRotation(Quaternion::Euler(angles));
        }
    }
};

REGISTER_SYSTEM(ForwardSystem)

}  // namespace Quillory
