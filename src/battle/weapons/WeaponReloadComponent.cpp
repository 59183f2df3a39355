#include "battle/weapons/WeaponReloadComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(WeaponReloadComponent)

}  // namespace Quillory
