#pragma once

#include "actions/tree/BehaviourTree.h"
#include "assets/pools/PoolItem.h"

namespace Quillory {

/// Runs another tree with the same owner and blackboard: the tree named `mTree` or, if there is none, `mGraph`.
class SubTree final : public TreeNode {
public:
    FIELDS(SubTree, mTree, mGraph)

    const std::string& TreeName() const { return mTree; }
    /// Returns whether the nested tree must be in a file of its own, because this node contains no graph for it.
    bool NeedsFile() const { return !mTree.empty() && !mGraph.Root(); }
    /// Reports the nested tree's file to the content check.
    void ReportAsset(FieldContext& context) const;

    /// Releases the nested tree, including its own nested trees. The next run takes a new one.
    void ClearInstance();

    void OnTreeStart() override;
    void OnTreePause() override;

private:
    NodeStatus OnExecute(TreeRun& run) override;
    void OnReset() override;
    /// Sets `mInstance`. Returns false and logs an error if there is no such tree, or if it contains itself. `path` is
    /// the asset path that belongs to `mTree`.
    bool TakeInstance(const TreeRun& run, const std::string& path);

    std::string mTree;
    TreeGraph mGraph;

    /// The nested tree while it is borrowed from the pool. Null if it was created from `mGraph`.
    PoolItem mPooled;
    std::shared_ptr<BehaviourTree> mInstance;
    bool mErrorLogged = false;
};

}  // namespace Quillory
