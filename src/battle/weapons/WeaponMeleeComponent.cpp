/*
 * Registers the melee component, whose state lives entirely in its header, with the entity
 * framework.
 */
#include "battle/weapons/WeaponMeleeComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(WeaponMeleeComponent)

}  // namespace Quillory
