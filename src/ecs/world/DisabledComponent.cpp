/*
 * Registers the tag class as an entity component of the battle world.
 */
#include "ecs/world/DisabledComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(DisabledComponent)

}  // namespace Quillory
