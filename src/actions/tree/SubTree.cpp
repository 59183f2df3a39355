#include "actions/tree/SubTree.h"

#include "actions/tree/CreationUtility.h"
#include "engine/base/Debug.h"

namespace Quillory {

void SubTree::ReportAsset(FieldContext& context) const {
    if (!context.assets || !NeedsFile()) return;
    context.assets->push_back(
        {CreationUtility::GetBTRelativePath(mTree), &kAssetClass<BehaviourTree>, context.location});
}

bool SubTree::TakeInstance(const TreeRun& run, const std::string& path) {
    if (mErrorLogged) return false;
    bool insideItself = false;
    for (const TreeRun::Nesting* outer = run.nesting; outer; outer = outer->outer) {
        insideItself |= !mTree.empty() && outer->name == path;
    }
    if (!insideItself) {
        if (!mTree.empty()) mPooled = CreationUtility::GetBehaviourTree(mTree);
        if (mPooled) mInstance = std::static_pointer_cast<BehaviourTree>(mPooled.Asset()->Value());
        else mInstance = std::make_shared<BehaviourTree>(mGraph, path);
    }
    if (mInstance && mInstance->mNodes->root) {
        mInstance->mNodes->hasRun = true;
        OnTreeStart();
        return true;
    }
    ClearInstance();
    mErrorLogged = true;
    Debug::LogError("{0}: the nested tree \"{1}\" {2}", run.name, mTree,
                    insideItself ? "contains itself" : "is missing");
    return false;
}

NodeStatus SubTree::OnExecute(TreeRun& run) {
    const std::string& path = CreationUtility::GetBTRelativePath(mTree);
    if (!mInstance && !TakeInstance(run, path)) return NodeStatus::Failure;
    const auto nodes = mInstance->mNodes;
    const TreeRun::Nesting nesting{path, run.nesting};
    run.nesting = &nesting;
    const NodeStatus status = nodes->root->Execute(run);
    run.nesting = nesting.outer;
    return status;
}

void SubTree::OnReset() {
    if (const auto nodes = mInstance ? mInstance->mNodes : nullptr; nodes && nodes->root) nodes->root->Reset();
}

void SubTree::OnTreeStart() {
    if (!mInstance) return;
    for (const auto nodes = mInstance->mNodes; TreeNode * node : nodes->all) node->OnTreeStart();
}

void SubTree::OnTreePause() {
    if (!mInstance) return;
    for (const auto nodes = mInstance->mNodes; TreeNode * node : nodes->all) node->OnTreePause();
}

void SubTree::ClearInstance() {
    OnReset();
    const auto instance = std::exchange(mInstance, nullptr);
    const PoolItem pooled = std::exchange(mPooled, nullptr);
    if (pooled) CreationUtility::DeallocatedAllBT(instance->name, pooled);
    else if (instance) instance->RecreateNodes();
}

REGISTER_NODE(SubTree)

}  // namespace Quillory
