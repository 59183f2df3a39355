#include "battle/ai/AIBoidsAgentComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

Vector2 AIBoidsAgentComponent::Destination() const {
    NotBuiltYet("AIBoidsAgentComponent::Destination");
    return {};
}

REGISTER_ENTITY_COMPONENT(AIBoidsAgentComponent)

}  // namespace Quillory
