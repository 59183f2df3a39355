#include "actions/nodes/base/ActionNodeBase.h"

#include "actions/nodes/base/ActionExportData.h"
#include "actions/tree/BehaviourTree.h"

namespace Quillory {

bool ActionNodeBase::FillActionExportData(ActionExportData& data) const {
    if (nodeTarget == PbProtocol::ENodeTarget_Client) return false;
    data.actionType = actionType;
    data.bodyStr = mAttribute.Write({.usesMemberNames = true}).Print();
    return true;
}

std::vector<const ActionNodeBase*> ActionNodesOf(const BehaviourTree& tree) {
    std::vector<const ActionNodeBase*> nodes;
    for (const TreeNode* treeNode : tree.GetAllNodes()) {
        if (const auto* node = dynamic_cast<const ActionNodeBase*>(treeNode->GetTask())) nodes.push_back(node);
    }
    return nodes;
}

}  // namespace Quillory
