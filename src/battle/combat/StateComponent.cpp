#include "battle/combat/StateComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(StateComponent)

}  // namespace Quillory
