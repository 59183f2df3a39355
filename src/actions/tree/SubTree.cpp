#include "actions/tree/SubTree.h"

#include "actions/tree/CreationUtility.h"
#include "engine/base/Debug.h"

namespace Quillory {

void SubTree::ReportAsset(FieldContext& context) const {
    if (!context.assets || !NeedsFile()) return;
    context.assets->push_back(
        {CreationUtility::GetBTRelativePath(mTree), &kAssetClass<BehaviourTree>, context.location});
}

/// Returns whether the tree with this path is the running one, or one in which it is nested.
static bool IsRunningIn(const TreeRun& run, const std::string& path) {
    for (const TreeRun::Nesting* outer = run.nesting; outer; outer = outer->outer) {
        if (outer->name == path) return true;
    }
    return false;
}

bool SubTree::TakeInstance(const TreeRun& run, const std::string& path) {
    if (mErrorLogged) return false;

    const bool hasName = !mTree.empty();
    const bool containsItself = hasName && IsRunningIn(run, path);

    // Don't take a tree that contains itself: it would nest forever.
    if (!containsItself) {
        if (hasName) mPooled = CreationUtility::GetBehaviourTree(mTree);
        if (mPooled) {
            mInstance = std::static_pointer_cast<BehaviourTree>(mPooled.Asset()->Value());
        } else {
            // If the tree has no file of its own, its graph is stored in this node.
            mInstance = std::make_shared<BehaviourTree>(mGraph, path);
        }
    }

    if (mInstance && mInstance->mNodes->root) {
        // Because of this flag, the pool replaces the nodes when the tree returns to it.
        mInstance->mNodes->hasRun = true;
        // Notifies the nodes of the nested tree that a run has started.
        OnTreeStart();
        return true;
    }

    ClearInstance();
    mErrorLogged = true;
    Debug::LogError("{0}: the nested tree \"{1}\" {2}", run.name, mTree,
                    containsItself ? "contains itself" : "is missing");
    return false;
}

// Runs the nested tree for one tick. Takes it from its pool first if this is the start of a run.
NodeStatus SubTree::OnExecute(TreeRun& run) {
    const std::string& path = CreationUtility::GetBTRelativePath(mTree);
    if (!mInstance && !TakeInstance(run, path)) return NodeStatus::Failure;

    // Keep the nodes alive while they run: a task may release the outer tree, and this nested tree with it.
    const auto nodes = mInstance->mNodes;

    // While the nested tree runs, add it to the list of running trees, in which `TakeInstance` looks for a tree that
    // contains itself.
    const TreeRun::Nesting nesting{.name = path, .outer = run.nesting};
    run.nesting = &nesting;
    const NodeStatus status = nodes->root->Execute(run);
    run.nesting = nesting.outer;
    return status;
}

// The following functions also keep the nodes alive while they call them.

void SubTree::OnReset() {
    if (!mInstance) return;
    const auto nodes = mInstance->mNodes;
    if (nodes->root) nodes->root->Reset();
}

void SubTree::OnTreeStart() {
    if (!mInstance) return;
    const auto nodes = mInstance->mNodes;
    for (TreeNode* node : nodes->all) node->OnTreeStart();
}

void SubTree::OnTreePause() {
    if (!mInstance) return;
    const auto nodes = mInstance->mNodes;
    for (TreeNode* node : nodes->all) node->OnTreePause();
}

void SubTree::ClearInstance() {
    OnReset();
    // Both are null if a task has released the outer tree during `OnReset`, which has called this function again.
    const auto instance = std::exchange(mInstance, nullptr);
    const PoolItem pooled = std::exchange(mPooled, nullptr);
    if (pooled) {
        CreationUtility::DeallocatedAllBT(instance->name, pooled);
    } else if (instance) {
        // This tree isn't from a pool, and is destroyed at the end of this function.
        instance->mNodes->ReleaseNestedTrees();
    }
}

REGISTER_NODE(SubTree)

}  // namespace Quillory
