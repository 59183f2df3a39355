#include "ecs/framework/IdComponent.h"

namespace Quillory {

void IdComponent::InternalDestroy() {
    Index = 0;
    Id = 0;
    ownIndex = 0;
}

REGISTER_ENTITY_COMPONENT(IdComponent)

}  // namespace Quillory
