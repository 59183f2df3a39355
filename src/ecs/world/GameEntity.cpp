#include "ecs/world/GameEntity.h"

namespace Quillory {

bool GameEntity::isAI() const {
    return (HasComponent<AIMassAgentComponent>() || HasComponent<AgentComponent>()) &&
           !HasComponent<AIInputComponent>();
}

}  // namespace Quillory
