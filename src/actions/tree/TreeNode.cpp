#include "actions/tree/TreeNode.h"

namespace Quillory {

void TreeNode::Reset() {
    if (!mVisited) return;
    // Visited to the end: a stop from inside one of these hooks has to find the tasks that still run.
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
