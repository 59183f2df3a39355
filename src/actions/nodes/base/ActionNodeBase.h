#pragma once

#include "actions/nodes/base/NodeRecord.h"
#include "actions/runner/ActionV2Context.h"
#include "battle/ActorHelpers.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

class BehaviourTree;
struct ActionExportData;

/// Common base class of the leaf nodes in an action's tree: those that do something, and those that test a condition.
class ActionNodeBase {
public:
    /// Type of the node. Several node classes may share a type.
    PbProtocol::EActionNodeType actionType{};
    /// Whether the node is meant for the client, the server or both. Only used for the export: the client runs the node
    /// either way.
    PbProtocol::ENodeTarget nodeTarget = PbProtocol::ENodeTarget_Client;

    /// Returns the node's parameters as a `Record`, or null if they have another type.
    template <class Record>
    const Record* AttributeAs() const {
        return dynamic_cast<const Record*>(&mAttribute.Get());
    }

    /// Describes the node for the battle server. Returns false, and writes nothing, if the node is only for the client.
    virtual bool FillActionExportData(ActionExportData& data) const;

protected:
    ~ActionNodeBase() = default;

    /// Returns whether the actor still exists. Hits, events and messages may destroy it while the node runs. The node
    /// itself stays valid.
    bool ActorExists() const { return static_cast<bool>(entity); }

    /// Returns whether the action was interrupted instead of ending normally. Only call this in `OnEnd` or `OnStop`.
    bool WasInterrupted() const {
        return actionContext && actionContext->interruptType != PbProtocol::EInterruptType_None;
    }

    NodeRecord mAttribute;

    /// The actor that runs the action. Set when the node starts, and null once the actor has been destroyed.
    EntityRef entity;
    Ref<ActionV2Context> actionContext;
};

/// Returns all of a tree's leaf nodes, depth-first in file order. Also works if the tree has never run.
std::vector<const ActionNodeBase*> ActionNodesOf(const BehaviourTree& tree);

/// Names of the blackboard variables that `PassiveRepeatedRegistNode` sets for its child nodes. Counts are ints, all
/// others are floats. `BBNAME_FIRECNT` is the number of cycles before the current one, `BBNAME_REPEAT_COUNT` the number
/// of volleys in each cycle.
namespace ActionBulletStringConstant {
inline constexpr std::string_view BBNAME_BULLET_RADIUS = "BulletRadius";
inline constexpr std::string_view BBNAME_FIRE_INTERVAL = "FireInterval";
inline constexpr std::string_view BBNAME_BULLET_COUNT = "BulletCount";
inline constexpr std::string_view BBNAME_EXPLOSIVE_RADIUS = "ExplosiveRadius";
inline constexpr std::string_view BBNAME_SEARCH_TARGET_RADIUS = "SearchTargetRadius";
inline constexpr std::string_view BBNAME_FIRECNT = "FireCnt";
inline constexpr std::string_view BBNAME_REPEAT_COUNT = "repeatCount";
}  // namespace ActionBulletStringConstant

}  // namespace Quillory
