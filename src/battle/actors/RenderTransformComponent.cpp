#include "battle/actors/RenderTransformComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(RenderTransformComponent)

}  // namespace Quillory
