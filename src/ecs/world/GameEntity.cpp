#include "ecs/world/GameEntity.h"

#include "battle/combat/StateComponent.h"

namespace Quillory {

bool GameEntity::isAI() const {
    return (HasComponent<AIMassAgentComponent>() || HasComponent<AgentComponent>()) &&
           !HasComponent<AIInputComponent>();
}

bool GameEntity::CanbeHurt() const {
    const auto* state = stateComponent();
    return HasComponent<TagCanBeHurtComponent>() && !(state && state->HaveState(State::Dead));
}

}  // namespace Quillory
