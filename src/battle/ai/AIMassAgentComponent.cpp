#include "battle/ai/AIMassAgentComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void AIMassAgentComponent::HeadStraightFor(const Vector3&) {
    NotBuiltYet("AIMassAgentComponent::HeadStraightFor");
}

REGISTER_ENTITY_COMPONENT(AIMassAgentComponent)

}  // namespace Quillory
