#include "battle/ai/AIMassAgentComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void AIMassAgentComponent::HeadStraightFor(const Vector3&) {
    NotBuiltYet("AIMassAgentComponent::HeadStraightFor");
}

void AIMassAgentComponent::InitAgentComponent(GameEntity&) {
    NotBuiltYet("AIMassAgentComponent::InitAgentComponent");
}

REGISTER_ENTITY_COMPONENT(AIMassAgentComponent)

}  // namespace Quillory
