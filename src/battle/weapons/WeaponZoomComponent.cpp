#include "battle/weapons/WeaponZoomComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(WeaponZoomComponent)

}  // namespace Quillory
