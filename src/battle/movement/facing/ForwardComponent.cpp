#include "battle/movement/facing/ForwardComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(ForwardComponent)

}  // namespace Quillory
