#include "battle/ai/AIInputComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(AIInputComponent)

}  // namespace Quillory
