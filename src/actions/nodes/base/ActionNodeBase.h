#pragma once

#include "actions/nodes/base/NodeRecord.h"
#include "actions/runner/ActionV2Context.h"
#include "battle/ActorFacts.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

class BehaviourTree;
struct ActionExportData;

/// What the actions and conditions of an action's tree share.
class ActionNodeBase {
public:
    /// The kind of the node, which is not unique: several classes share one.
    PbProtocol::EActionNodeType actionType{};
    /// The side that runs the node. Only the export asks for it: a node runs its own code whatever its side.
    PbProtocol::ENodeTarget nodeTarget = PbProtocol::ENodeTarget_Client;

    /// The node's parameters; none for a record of another class.
    template <class Record>
    const Record* AttributeAs() const {
        return dynamic_cast<const Record*>(&mAttribute.Get());
    }

    /// Describes the node for the battle server. False, and nothing is written, for a node of the client alone.
    virtual bool FillActionExportData(ActionExportData& data) const;

protected:
    ~ActionNodeBase() = default;

    /// Whether the action was stopped before it came to its end; to be asked in a stop.
    bool WasInterrupted() const {
        return actionContext && actionContext->interruptType != PbProtocol::EInterruptType_None;
    }

    NodeRecord mAttribute;

    /// The actor, taken from the blackboard when the node begins.
    EntityRef entity;
    Ref<ActionV2Context> actionContext;
};

/// The nodes of a tree, whether it has run or not: depth first, in the order of the file.
std::vector<const ActionNodeBase*> ActionNodesOf(const BehaviourTree& tree);

/// What the repeating composite puts on the blackboard for the nodes below it. Counts are ints, the others floats.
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
