#include "battle/movement/RigibodyComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(RigibodyComponent)

}  // namespace Quillory
