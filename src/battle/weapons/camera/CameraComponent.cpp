#include "battle/weapons/camera/CameraComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(CameraComponent)

}  // namespace Quillory
