#pragma once

#include "actions/tree/TreeNode.h"

namespace Quillory {

/// The leaf around an action task.
class ActionLeaf final : public TreeNode {
    NodeStatus OnExecute(TreeRun& run) override { return static_cast<ActionTask*>(GetTask())->Tick(run); }
};

/// The leaf around a condition task.
class ConditionLeaf final : public TreeNode {
public:
    /// Tests the condition anew, also after the leaf has ended, whose answer stays.
    NodeStatus TestAgain(TreeRun& run) { return TestCondition(run); }

private:
    NodeStatus OnExecute(TreeRun& run) override { return TestCondition(run); }
};

/// A leaf that always fails; it stands where a file is broken.
class FailingLeaf final : public TreeNode {
    NodeStatus OnExecute(TreeRun&) override { return NodeStatus::Failure; }
};

/// Runs its first child when the condition is true, else its second. A dynamic one tests in every tick and resets the
/// branch that it leaves.
class BinarySelector final : public TreeNode {
public:
    FIELDS(BinarySelector, mDynamic)

    Shape GetShape() const override { return {2, 2, true}; }

private:
    NodeStatus OnExecute(TreeRun& run) override;
    void OnReset() override { mBranch = nullptr; }

    bool mDynamic = false;
    TreeNode* mBranch = nullptr;
};

}  // namespace Quillory
