/*
 * Registers the ID component with the factory for `IComponent` classes.
 */
#include "ecs/framework/IdComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(IdComponent)

}  // namespace Quillory
