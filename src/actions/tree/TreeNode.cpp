#include "actions/tree/TreeNode.h"

namespace Quillory {

void TreeNode::Reset() {
    if (!mVisited) return;
    // Clear `mVisited` last. One of these calls may stop the tree, which resets all visited nodes again. If this node
    // no longer counted as visited, its children would be skipped, and their tasks would continue to run.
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
