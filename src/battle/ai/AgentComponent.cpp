#include "battle/ai/AgentComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void AgentComponent::ChangeToNavMesh(const Vector3&) {
    NotBuiltYet("AgentComponent::ChangeToNavMesh");
}

REGISTER_ENTITY_COMPONENT(AgentComponent)

}  // namespace Quillory
