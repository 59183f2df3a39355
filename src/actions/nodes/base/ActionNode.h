#pragma once

#include "actions/nodes/base/ActionNodeBase.h"
#include "actions/tree/Task.h"

namespace Quillory {

/// Base class of the nodes that do an action's work, the leaves of its tree. Most nodes override `OnStart`, `OnTick`
/// and `OnEnd`. Override `OnExecute`, `OnUpdate` or `OnStop` only if the node needs its own rules for its start or
/// duration.
class ActionDefaultActionV2 : public ActionTask, public ActionNodeBase {
public:
    static const FieldList& Fields();

    /// Whether the node runs only for actors that this client controls. For others, it succeeds immediately.
    bool isLocalPlayer = false;
    bool useSkillDurationTime = false;

    bool FillActionExportData(ActionExportData& data) const override;

protected:
    /// Called when the node starts; `entity` and `actionContext` are set. The node then runs until it calls `End` or
    /// its duration is over.
    virtual void OnStart(GameEntity&) {}
    /// Called in each tick within the duration, including the first.
    virtual void OnTick(GameEntity&) {}
    /// Called after `End`, at the end of the duration, and when the action is interrupted. Not called after
    /// `FinishAtOnce`, or if the actor has already been destroyed.
    virtual void OnEnd(GameEntity&) {}

    void OnExecute() override;
    void OnUpdate() override;
    void OnStop() override;

    /// Reads the node's actor, context and duration from the blackboard. If there is no actor, or the node doesn't run
    /// for this actor, ends the node and returns false.
    bool InitBlackBoardData();
    /// If the duration is over, ends the node with success and returns false. The elapsed time is rounded to
    /// milliseconds.
    bool CheckDurationTime();

    /// Duration in milliseconds, as stored in the tree; 0 for no limit.
    int64_t mDurationTime = 0;
    /// Duration of the current run. The node may change it while it runs.
    int64_t durationTime = 0;
    int32_t entityCamp = 0;
};

/// Initial values of `isLocalPlayer` and `nodeTarget` for a node class. A stored tree may override them.
enum NodeDefaults { kClientNode = 0, kLocalPlayerNode = 1, kServiceNode = 2, kCommonNode = 4 };

/// Base class of most nodes: `class PushNode final : public ActionNode<PbProtocol::EActionNodeType_PushNode,
/// PushNodeAttribute>`. Some nodes intentionally share the type of another node, because the servers identify them by
/// it.
template <PbProtocol::EActionNodeType Kind, class Record = ActionNodeAttribute, int Defaults = kClientNode>
class ActionNode : public ActionDefaultActionV2 {
public:
    const Record& attribute() const { return static_cast<const Record&>(mAttribute.Get()); }

protected:
    void OnCreate() override {
        actionType = Kind;
        mAttribute = NodeRecord::Of<Record>();
        isLocalPlayer = (Defaults & kLocalPlayerNode) != 0;
        if (Defaults & kServiceNode) nodeTarget = PbProtocol::ENodeTarget_Service;
        if (Defaults & kCommonNode) nodeTarget = PbProtocol::ENodeTarget_Common;
    }
};

/// A node whose work is done by the battle server. On the client, it just succeeds.
template <PbProtocol::EActionNodeType Kind, class Record = ActionNodeAttribute, int Defaults = kServiceNode>
class ServerNode : public ActionNode<Kind, Record, Defaults> {
    void OnExecute() override { this->End(true); }
};

}  // namespace Quillory
