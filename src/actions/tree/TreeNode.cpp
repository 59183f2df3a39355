#include "actions/tree/TreeNode.h"

namespace Quillory {

void TreeNode::Reset() {
    if (!mVisited) return;
    // Clear `mVisited` last. If one of these calls stops the tree, the whole tree is reset again. The second reset
    // skips nodes that aren't marked as visited, but must stop the tasks that are still running.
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
