/*
 * Registers `GrenadeComponent` as a component that entities can have.
 */
#include "battle/weapons/GrenadeComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(GrenadeComponent)

}  // namespace Quillory
