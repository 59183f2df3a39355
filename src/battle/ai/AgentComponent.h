#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/navigation/NavMeshAgent.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class AgentLinkMover;
class AIEntity;
class Blackboard;
class PoolObject;
class TreeOwner;

/// The legs and the tree of an actor that the machine drives.
class AgentComponent final : public IComponent {
public:
    /// Of his entity in the AI world.
    uint64_t aiIndex = 0;
    /// His row, which the tables own.
    const PbProtocol::AIInfosData* aIInfosData = nullptr;

    /// None before `ChangeToNavMesh`.
    Ref<NavMeshAgent> agent;
    /// Carries the agent: his own root, or a copy of it while the stick moves him.
    Ref<Transform> agentRoot;
    bool isOnNavMesh = false;
    /// His tree is not ticked, and his body moves him in place of the agent.
    bool isDisableAILogic = false;

    /// On his root, from `InitNewBT` on.
    Ref<TreeOwner> treeOwner;
    Ref<Blackboard> blackBoard;

    /// Puts him onto the mesh there, and gives him back to his agent.
    void ChangeToNavMesh(const Vector3& pos);
    /// Makes one of four lanes cheap; -1 draws it.
    void SetNavAreaCost(int32_t nValue);
    bool IsOnOffMeshLink() const { return agent && agent->IsOnOffMeshLink(); }

    /// Both take a tree of `CreationUtility`, and give back the one that is not used.
    void InitNewBT(const PoolObject& tree, AIEntity& aiEntity);
    void ChangeNewBT(const PoolObject& tree);

    void InternalDestroy() override;

private:
    void MakeAgent(SceneObject& model);
    int32_t DrawLane() const;
    void GiveTreeBack();

    Ref<AgentLinkMover> _linkMover;
    Ref<SceneObject> mCopy;
};

}  // namespace Quillory
