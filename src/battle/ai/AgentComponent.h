#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/navigation/NavMeshAgent.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class AgentLinkMover;
class AIEntity;
class Blackboard;
class PoolItem;
class TreeOwner;

/// The navigation agent and behaviour tree of an actor that this client's AI controls.
class AgentComponent final : public IComponent {
public:
    /// Argument for `SetNavAreaCost`.
    static constexpr int32_t kRandomLane = -1;

    /// Index of the `AIEntity` that stores the bot's AI data.
    uint64_t aiIndex = 0;
    /// The bot's row in the table AIInfos.
    const PbProtocol::AIInfosData* aIInfosData = nullptr;

    /// Moves the actor on the navigation mesh. Null until `ChangeToNavMesh` is called.
    Ref<NavMeshAgent> agent;
    /// The transform that the agent moves. For a bot, this is the root of its model. In auto battle, a simulated
    /// joystick moves the local player, so the agent moves an invisible copy of the player instead.
    Ref<Transform> agentRoot;
    bool isOnNavMesh = false;
    /// Whether the bot is currently moved by physics instead of by the agent. Its behaviour tree isn't ticked during
    /// this time.
    bool isDisableAILogic = false;
    /// Velocity with which the bot currently steps aside to let others pass, in metres per second.
    Vector3 stepAsideVelocity;
    /// Seconds for which the bot will keep stepping aside.
    float stepAsideTime = 0;
    /// Number of fixed steps since the agent had a path.
    int32_t stepsWithoutPath = 0;

    /// The behaviour tree and its variables. `InitNewBT` attaches both to the root of the actor's model.
    Ref<TreeOwner> treeOwner;
    Ref<Blackboard> blackBoard;

    /// Makes the agent move the actor. If necessary, first places the agent on the navigation mesh near `pos`.
    void ChangeToNavMesh(const Vector3& pos);
    /// Maps can be divided into four lanes. Makes the actor prefer one of them, so that bots spread out. `nValue` is
    /// any number from 0, or `kRandomLane`.
    void SetNavAreaCost(int32_t nValue);
    bool IsOnOffMeshLink() const { return agent && agent->IsOnOffMeshLink(); }

    /// Starts the actor's first behaviour tree. If the actor has no model, or already has a tree, returns `tree` to its
    /// pool.
    void InitNewBT(const PoolItem& tree, AIEntity& aiEntity);
    /// Replaces the behaviour tree, and returns the old one to its pool.
    void ChangeNewBT(const PoolItem& tree);

    void InternalDestroy() override;

private:
    /// Adds the navigation agent to the actor's model or, in auto battle, to an invisible copy of the player.
    void MakeAgent(SceneObject& model);
    int32_t PickRandomLane() const;
    void ReturnTreeToPool();

    Ref<AgentLinkMover> _linkMover;
    /// The invisible copy of the local player that the agent moves in auto battle. Null for bots.
    Ref<SceneObject> mPlayerCopy;
};

}  // namespace Quillory
