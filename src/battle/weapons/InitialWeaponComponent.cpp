#include "battle/weapons/InitialWeaponComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(InitialWeaponComponent)

}  // namespace Quillory
