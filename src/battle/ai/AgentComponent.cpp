#include "battle/ai/AgentComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(AgentComponent)

}  // namespace Quillory
