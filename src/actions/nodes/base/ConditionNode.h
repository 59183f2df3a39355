#pragma once

#include "actions/nodes/base/ActionNodeBase.h"
#include "actions/tree/Task.h"

namespace Quillory {

/// Base class of the conditions in an action's tree. If there is no actor, `Holds` isn't called and counts as false.
class ActionDefaultConditionV2 : public ConditionTask, public ActionNodeBase {
public:
    static const FieldList& Fields();

protected:
    virtual bool Holds(GameEntity& actor) = 0;

    void OnEnter() override;
    bool OnCheck() override { return entity && Holds(*entity); }
};

template <PbProtocol::EActionNodeType Kind, class Record = ConditionNodeAttribute>
class ConditionNode : public ActionDefaultConditionV2 {
public:
    const Record& attribute() const { return static_cast<const Record&>(mAttribute.Get()); }

protected:
    void OnCreate() override {
        actionType = Kind;
        mAttribute = NodeRecord::Of<Record>();
    }
};

}  // namespace Quillory
