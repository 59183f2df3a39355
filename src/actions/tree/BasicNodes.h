#pragma once

#include "actions/tree/TreeNode.h"

namespace Quillory {

/// A leaf that runs an action task.
class ActionLeaf final : public TreeNode {
    NodeStatus OnExecute(TreeRun& run) override { return static_cast<ActionTask*>(GetTask())->Tick(run); }
};

/// A leaf that tests a condition.
class ConditionLeaf final : public TreeNode {
public:
    /// Tests the condition again, even if the leaf has already ended. Doesn't change the leaf's status.
    NodeStatus TestAgain(TreeRun& run) { return TestCondition(run); }

private:
    NodeStatus OnExecute(TreeRun& run) override { return TestCondition(run); }
};

/// A leaf that always fails. Replaces malformed nodes when a file is read.
class FailingLeaf final : public TreeNode {
    NodeStatus OnExecute(TreeRun&) override { return NodeStatus::Failure; }
};

/// Runs the first child if the condition is true, otherwise the second. If `mDynamic` is set, the condition is tested
/// again in each tick. When its result changes, the running child is reset, and the other one runs.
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
