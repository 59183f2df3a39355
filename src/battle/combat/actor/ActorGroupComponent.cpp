/*
 * Registers `ActorGroupComponent` as a component of entities.
 */
#include "battle/combat/actor/ActorGroupComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(ActorGroupComponent)

}  // namespace Quillory
