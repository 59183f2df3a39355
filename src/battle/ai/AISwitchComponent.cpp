#include "battle/ai/AISwitchComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(AISwitchComponent)

}  // namespace Quillory
