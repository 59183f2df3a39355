#pragma once

#include <climits>

#include "actions/tree/Task.h"

namespace Quillory {

/// A node of a behaviour tree. Once ended, it keeps its status until it is reset.
class TreeNode : public TreePart {
public:
    using Children = std::vector<std::unique_ptr<TreeNode>>;

    /// Number of children that a node of this class must have, and whether it must have a condition. Checked when a
    /// tree file is read.
    struct Shape {
        int minChildren = 0;
        int maxChildren = 0;
        bool hasCondition = false;
    };
    virtual Shape GetShape() const { return {}; }

    /// Runs the node for one tick. If `run.stopped` is set afterwards, the tree was stopped and reset in the meantime:
    /// the caller must return immediately without changing any state, and its own result is ignored.
    NodeStatus Execute(TreeRun& run) {
        if (HasEnded(mStatus)) return mStatus;
        mVisited = true;
        const NodeStatus status = OnExecute(run);
        return run.stopped ? NodeStatus::Resting : mStatus = status;
    }
    /// Resets this node and all nodes below it, depth-first. Skips nodes that haven't been visited since their last
    /// reset.
    void Reset();

    NodeStatus Status() const { return mStatus; }
    const Children& GetChildren() const { return mChildren; }
    /// Returns a leaf's task or a node's condition. Null if there is neither.
    Task* GetTask() const { return mTask.get(); }

    /// Adds this node and all nodes below it to `nodes`, in file order. Excludes the nodes of nested trees.
    void Collect(std::vector<TreeNode*>& nodes);

    /// `OnTreeStart` and `OnTreePause` are called for all nodes of a tree, even those that haven't been visited.
    virtual void OnTreeStart() {}
    virtual void OnTreePause();

protected:
    virtual NodeStatus OnExecute(TreeRun& run) = 0;
    /// Called after the children have been reset.
    virtual void OnReset() {}

    /// Tests the node's condition and returns Success, Failure or Error. Only for nodes whose `Shape` has a condition.
    NodeStatus TestCondition(TreeRun& run) { return static_cast<ConditionTask&>(*mTask).Test(run); }

private:
    friend class TreeGraph;

    NodeStatus mStatus = NodeStatus::Resting;
    bool mVisited = false;
    std::unique_ptr<Task> mTask;
    Children mChildren;
};

/// Base class of nodes with one or more children.
class CompositeNode : public TreeNode {
public:
    Shape GetShape() const override { return {1, INT_MAX}; }
};

}  // namespace Quillory
