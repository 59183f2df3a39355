#include "battle/movement/facing/SmoothRotateComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(SmoothRotateComponent)

}  // namespace Quillory
