#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/navigation/NavMeshAgent.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

/// The legs of a bot: his agent on the navigation mesh.
class AgentComponent final : public IComponent {
public:
    Ref<NavMeshAgent> agent;
    bool isOnNavMesh = false;
    bool isDisableAILogic = false;

    /// Makes one of four lanes cheap; -1 draws it.
    void SetNavAreaCost(int32_t /*nValue*/) { NotBuiltYet("AgentComponent::SetNavAreaCost"); }
    /// Puts him onto the mesh there, and gives him back to his agent.
    void ChangeToNavMesh(const Vector3& pos);
};

}  // namespace Quillory
