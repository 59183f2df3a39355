#pragma once

#include "actions/nodes/base/ActionNodeBase.h"
#include "actions/tree/Task.h"

namespace Quillory {

/// Base class of an action's leaf nodes, which do the actual work. Most nodes override `OnStart`, `OnTick` and `OnEnd`.
/// Override `OnExecute`, `OnUpdate` or `OnStop` only if the node needs its own rules for starting or for its duration.
class ActionDefaultActionV2 : public ActionTask, public ActionNodeBase {
public:
    static const FieldList& Fields();

    /// Whether the node only runs for actors that this client controls. For other actors, it succeeds immediately.
    bool isLocalPlayer = false;
    bool useSkillDurationTime = false;

    bool FillActionExportData(ActionExportData& data) const override;

protected:
    /// Called when the node starts; `entity` and `actionContext` are set. The node runs until it calls `Succeed`
    /// or `Fail`, or until its duration has passed.
    virtual void OnStart(GameEntity&) {}
    /// Called in each tick until the duration has passed, including the tick in which the node started.
    virtual void OnTick(GameEntity&) {}
    /// Called when the node succeeds or fails, when the duration has passed, and when the action is interrupted. Not
    /// called after `Skip`, or if the actor has already been destroyed.
    virtual void OnEnd(GameEntity&) {}

    void OnExecute() override;
    void OnUpdate() override;
    void OnStop() override;

    /// Copies the actor and the action's context from the blackboard into this node, and sets `durationTime`. If there
    /// is no actor, or the node doesn't run for this actor, ends the node and returns false.
    bool InitBlackBoardData();
    /// If the duration has passed, ends the node with success and returns false. The elapsed time is rounded to
    /// milliseconds.
    bool CheckDurationTime();

    /// Duration in milliseconds, as stored in the tree; 0 for no limit.
    int64_t mDurationTime = 0;
    /// Duration of the current run in milliseconds. The node may change it while running.
    int64_t durationTime = 0;
    int32_t entityCamp = 0;
};

/// Default values of `isLocalPlayer` and `nodeTarget` for a node class. A stored tree may override them.
enum NodeDefaults { kClientNode = 0, kLocalPlayerNode = 1, kServiceNode = 2, kCommonNode = 4 };

/// Base class of most nodes: `class PushNode final : public ActionNode<PbProtocol::EActionNodeType_PushNode,
/// PushNodeAttribute>`. Some nodes intentionally share another node's type, because the servers know them by that type.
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

/// A node that only does something on the battle server. On the client, it succeeds immediately.
template <PbProtocol::EActionNodeType Kind, class Record = ActionNodeAttribute, int Defaults = kServiceNode>
class ServerNode : public ActionNode<Kind, Record, Defaults> {
    void OnExecute() override { this->Succeed(); }
};

}  // namespace Quillory
