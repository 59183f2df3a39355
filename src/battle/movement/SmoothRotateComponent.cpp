#include "battle/movement/SmoothRotateComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(SmoothRotateComponent)

}  // namespace Quillory
