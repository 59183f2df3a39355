/*
 * Registers `EntitySurvivalComponent` as a component of entities.
 */
#include "battle/combat/actor/EntitySurvivalComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(EntitySurvivalComponent)

}  // namespace Quillory
