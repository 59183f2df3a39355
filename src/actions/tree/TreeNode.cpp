#include "actions/tree/TreeNode.h"

namespace Quillory {

void TreeNode::Reset() {
    if (!mVisited) return;
    // Clear `mVisited` last: if one of these hooks stops the tree, the resulting reset must still reach the running
    // tasks.
    if (mTask) mTask->Reset();
    for (const auto& child : mChildren) child->Reset();
    OnReset();
    mVisited = false;
    mStatus = NodeStatus::Resting;
}

void TreeNode::Collect(std::vector<TreeNode*>& nodes) {
    nodes.push_back(this);
    for (const auto& child : mChildren) child->Collect(nodes);
}

void TreeNode::OnTreePause() {
    if (mTask) mTask->Pause();
}

}  // namespace Quillory
