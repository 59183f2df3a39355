#include "battle/ai/AIMassAgentComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(AIMassAgentComponent)

}  // namespace Quillory
