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

/// The navigation agent and behaviour tree of an actor that this client's AI controls.
class AgentComponent final : public IComponent {
public:
    /// Index of the actor's entity in the AI world.
    uint64_t aiIndex = 0;
    /// The bot's row in AIInfos, owned by the tables.
    const PbProtocol::AIInfosData* aIInfosData = nullptr;

    /// Moves the actor on the navigation mesh. Null until `ChangeToNavMesh` is called.
    Ref<NavMeshAgent> agent;
    /// The transform that the agent moves: the root of the bot's model. In auto battle, this is a copy of the player's
    /// root, because the simulated joystick moves the player.
    Ref<Transform> agentRoot;
    bool isOnNavMesh = false;
    /// While true, the tree isn't ticked, and the bot is moved by physics instead of by the agent.
    bool isDisableAILogic = false;
    /// Velocity at which the bot steps aside for others, in metres per second.
    Vector3 aside;
    /// Seconds for which the bot will keep stepping aside.
    float asideTime = 0;

    /// The behaviour tree and its variables. `InitNewBT` adds both to the actor's root.
    Ref<TreeOwner> treeOwner;
    Ref<Blackboard> blackBoard;

    /// Makes the agent move the actor. If necessary, first places the agent on the navigation mesh near `pos`.
    void ChangeToNavMesh(const Vector3& pos);
    /// Makes the actor prefer one of four lanes, so that bots spread out. -1 picks a random lane.
    void SetNavAreaCost(int32_t nValue);
    bool IsOnOffMeshLink() const { return agent && agent->IsOnOffMeshLink(); }

    /// Starts the actor's first tree. If `tree` can't be used, returns it to `CreationUtility`.
    void InitNewBT(const PoolObject& tree, AIEntity& aiEntity);
    /// Replaces the tree, and returns the old one to `CreationUtility`.
    void ChangeNewBT(const PoolObject& tree);

    void InternalDestroy() override;

private:
    void MakeAgent(SceneObject& model);
    int32_t PickRandomLane() const;
    void ReturnTreeToPool();

    Ref<AgentLinkMover> _linkMover;
    Ref<SceneObject> mCopy;
};

}  // namespace Quillory
