#include "battle/movement/LocalControlComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(LocalControlComponent)

}  // namespace Quillory
