#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// In each frame, rotates each actor's model to match its `ForwardComponent`.
class ForwardSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    ForwardSystem()
        : CommonSystem(Matcher::AllOf<TransformComponent, ForwardComponent>().NoneOf<AIMassAgentComponent>()) {}

    void Execute() override {
        for (GameEntity& entity : GetEntities())
            entity.transformComponent()->SetRotation(entity.forwardComponent()->GetRotation());
    }
};

REGISTER_SYSTEM(ForwardSystem)

}  // namespace Quillory
