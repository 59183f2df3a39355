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
    /// The index of the actor's entity in the AI world.
    uint64_t aiIndex = 0;
    /// The bot's row, which the tables own.
    const PbProtocol::AIInfosData* aIInfosData = nullptr;

    /// The actor's legs on the mesh; none before `ChangeToNavMesh`.
    Ref<NavMeshAgent> agent;
    /// The node that carries the agent: the actor's own root, or a copy of it while the stick moves him.
    Ref<Transform> agentRoot;
    bool isOnNavMesh = false;
    /// Whether the actor's tree is not ticked, and his body moves him in place of the agent.
    bool isDisableAILogic = false;
    /// How he steps aside, in metres a second, and for how many seconds yet.
    Vector3 aside;
    float asideTime = 0;

    /// The owner and the variables of the tree, on the actor's root from `InitNewBT` on.
    Ref<TreeOwner> treeOwner;
    Ref<Blackboard> blackBoard;

    /// Puts the actor onto the mesh there, and gives him back to his agent.
    void ChangeToNavMesh(const Vector3& pos);
    /// Makes one of four lanes cheap for the actor; -1 draws it.
    void SetNavAreaCost(int32_t nValue);
    bool IsOnOffMeshLink() const { return agent && agent->IsOnOffMeshLink(); }

    /// These two take a tree of `CreationUtility`, and give back the one that is not used.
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
