#include "battle/weapons/WeaponChargeComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(WeaponChargeComponent)

}  // namespace Quillory
