/*
 * Registers the actor's states and decides whether an entity can be hurt.
 */
#include "battle/combat/StateComponent.h"

#include "ecs/world/GameEntity.h"

namespace Quillory {

bool GameEntity::CanbeHurt() const {
    const auto* state = stateComponent();
    // Without a `StateComponent`, the tag alone decides.
    return HasComponent<TagCanBeHurtComponent>() && !(state && state->HaveState(State::Dead));
}

REGISTER_ENTITY_COMPONENT(StateComponent)

}  // namespace Quillory
