#pragma once

#include "actions/tree/BehaviourTree.h"
#include "assets/pools/PoolObject.h"

namespace Quillory {

/// Runs the root of another tree on the same owner and blackboard: the pool's tree of that name, else its own graph.
class SubTree final : public TreeNode {
public:
    FIELDS(SubTree, mTree, mGraph)

    const std::string& TreeName() const { return mTree; }
    /// Whether the nested tree has to be there as a file.
    bool NeedsFile() const { return !mTree.empty() && !mGraph.Root(); }
    /// Tells the checker of content about that file.
    void NoteAsset(FieldContext& context) const;

    /// Gives the nested tree back, with those nested in it; the next run takes a new one.
    void ClearInstance();

    void OnTreeStart() override;
    void OnTreePause() override;

private:
    NodeStatus OnExecute(TreeRun& run) override;
    void OnReset() override;
    bool TakeInstance(const TreeRun& run, const std::string& path);

    std::string mTree;
    TreeGraph mGraph;

    PoolObject mLent;
    std::shared_ptr<BehaviourTree> mInstance;
    bool mComplained = false;
};

}  // namespace Quillory
