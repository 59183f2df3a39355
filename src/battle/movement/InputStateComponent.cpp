#include "battle/movement/InputStateComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(InputStateComponent)

}  // namespace Quillory
