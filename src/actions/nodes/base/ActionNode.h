#pragma once

#include "actions/nodes/base/ActionNodeBase.h"
#include "actions/tree/Task.h"

namespace Quillory {

/// Base of the action leaves. A node overrides `OnStart`, `OnTick` and `OnEnd`; one that departs from their rules
/// overrides the task's own hook instead.
class ActionDefaultActionV2 : public ActionTask, public ActionNodeBase {
public:
    static const FieldList& Fields();

    /// Whether the node works only for an actor that this client drives. For any other it succeeds at once.
    bool isLocalPlayer = false;
    bool useSkillDurationTime = false;

    bool FillActionExportData(ActionExportData& data) const override;

protected:
    /// Begins the node's work, with `entity` and `actionContext` read. It runs on until `End`, or its duration is over.
    virtual void OnStart(GameEntity&) {}
    /// Comes in each tick within the duration, also in that of the start.
    virtual void OnTick(GameEntity&) {}
    /// Follows `End`, the duration or an interruption; not `FinishAtOnce`, and not when the actor is gone already.
    virtual void OnEnd(GameEntity&) {}

    void OnExecute() override;
    void OnUpdate() override;
    void OnStop() override;

    /// Finds the node's actor. False when the node has finished at once: there is none, or it is not for this one.
    bool InitBlackBoardData();
    /// Checks the time. False when the node has ended with success: its rounded milliseconds exceed its duration.
    bool CheckDurationTime();

    /// The node's duration in milliseconds, 0 for no limit: as stored, and for this run.
    int64_t mDurationTime = 0;
    int64_t durationTime = 0;
    int32_t entityCamp = 0;
};

/// How a new node of a class differs from the usual one; a tree may store otherwise.
enum NodeDefaults { kUsualNode = 0, kLocalPlayerNode = 1, kServiceNode = 2, kCommonNode = 4 };

/// `class PushNode final : public ActionNode<PbProtocol::EActionNodeType_PushNode, PushNodeAttribute>`. Some nodes have
/// the kind of another one, as the servers know them: that is no slip.
template <PbProtocol::EActionNodeType Kind, class Record = ActionNodeAttribute, int Defaults = kUsualNode>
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

/// A node whose work is the battle server's: here it only succeeds.
template <PbProtocol::EActionNodeType Kind, class Record = ActionNodeAttribute, int Defaults = kServiceNode>
class ServerNode : public ActionNode<Kind, Record, Defaults> {
    void OnExecute() override { this->End(true); }
};

}  // namespace Quillory
