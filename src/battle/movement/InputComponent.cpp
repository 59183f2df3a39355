#include "battle/movement/InputComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(InputComponent)

}  // namespace Quillory
