#pragma once

#include <climits>

#include "actions/tree/Task.h"

namespace Quillory {

/// A place in a tree. One that has ended keeps its answer until it is reset.
class TreeNode : public TreePart {
public:
    using Children = std::vector<std::unique_ptr<TreeNode>>;

    /// What a file has to give a node of this class.
    struct Shape {
        int leastChildren = 0;
        int mostChildren = 0;
        bool hasCondition = false;
    };
    virtual Shape GetShape() const { return {}; }

    /// Gives the node its turn. When `run.cut` is set afterwards, the tree was stopped and reset meanwhile: the caller
    /// returns at once, with any answer, and writes nothing more.
    NodeStatus Execute(TreeRun& run) {
        if (HasEnded(mStatus)) return mStatus;
        mVisited = true;
        const NodeStatus status = OnExecute(run);
        return run.cut ? NodeStatus::Resting : mStatus = status;
    }
    /// Reaches all nodes below that were visited since their last reset, depth first.
    void Reset();

    NodeStatus Status() const { return mStatus; }
    const Children& GetChildren() const { return mChildren; }
    /// The task of a leaf, or the condition of a node that has one.
    Task* GetTask() const { return mTask.get(); }

    /// This node and all below it in the order of the file, without those of nested trees.
    void Collect(std::vector<TreeNode*>& nodes);

    /// Every node hears of the start and the pause of its tree, visited or not.
    virtual void OnTreeStart() {}
    virtual void OnTreePause();

protected:
    virtual NodeStatus OnExecute(TreeRun& run) = 0;
    /// Comes after the children's resets.
    virtual void OnReset() {}

    /// Tests the condition of a node whose shape has one: Success, Failure or Error.
    NodeStatus TestCondition(TreeRun& run) { return static_cast<ConditionTask&>(*mTask).Test(run); }

private:
    friend class TreeGraph;

    NodeStatus mStatus = NodeStatus::Resting;
    bool mVisited = false;
    std::unique_ptr<Task> mTask;
    Children mChildren;
};

/// Base of nodes with any number of children.
class CompositeNode : public TreeNode {
public:
    Shape GetShape() const override { return {1, INT_MAX}; }
};

}  // namespace Quillory
