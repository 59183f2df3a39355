#include "actions/tree/BasicNodes.h"

namespace Quillory {

// Any task may stop the whole tree, which resets all nodes and sets `run.stopped`. After that, a node must return
// without changing its state. Its result is ignored.
//
// A child that has ended keeps its result. It only runs again after it was reset.

NodeStatus BinarySelector::OnExecute(TreeRun& run) {
    const bool mustChoose = !mBranch || mDynamic;
    if (mustChoose) {
        const bool isTrue = TestCondition(run) == NodeStatus::Success;
        TreeNode* chosen = GetChildren()[isTrue ? 0 : 1].get();
        if (mBranch && mBranch != chosen) mBranch->Reset();
        if (run.stopped) return NodeStatus::Resting;
        mBranch = chosen;
    }
    return mBranch->Execute(run);
}

namespace {

/// Default of `mNodeTarget`, which says whether a node is meant for the client or the server. It only matters when
/// trees are exported for the server: on the client, composite nodes always run.
constexpr int kOnTheClient = 2;

/// Runs its children one after another until one fails. If `mDynamic` is set, conditions that were true earlier are
/// tested again in each tick, and the node fails if one is now false.
class Sequence final : public CompositeNode {
public:
    FIELDS(Sequence, mDynamic, mNodeTarget)

private:
    /// Runs the children one after another, until one fails or is still running.
    NodeStatus OnExecute(TreeRun& run) override {
        const Children& children = GetChildren();
        if (mDynamic && !EarlierConditionsHold(run)) {
            // If a condition has stopped the whole tree, all nodes have already been reset.
            if (!run.stopped) children[mCurrent]->Reset();
            return NodeStatus::Failure;
        }

        // Continue with the child that was running in the last tick.
        for (; mCurrent < children.size(); ++mCurrent) {
            const NodeStatus status = children[mCurrent]->Execute(run);
            if (!HasEnded(status)) return NodeStatus::Running;
            if (status != NodeStatus::Success) return NodeStatus::Failure;
        }
        return NodeStatus::Success;
    }

    /// Tests the conditions before the current child again. Also returns false if the tree was stopped.
    bool EarlierConditionsHold(TreeRun& run) {
        for (size_t i = 0; i < mCurrent; ++i) {
            auto* condition = dynamic_cast<ConditionLeaf*>(GetChildren()[i].get());
            if (condition && (condition->TestAgain(run) != NodeStatus::Success || run.stopped)) return false;
        }
        return true;
    }

    void OnReset() override { mCurrent = 0; }

    bool mDynamic = false;
    int mNodeTarget = kOnTheClient;
    /// Index of the current child. All children before it have succeeded.
    size_t mCurrent = 0;
};

/// Runs its children one after another until one succeeds. If `mDynamic` is set, children that have already failed are
/// tried again in each tick.
class Selector final : public CompositeNode {
public:
    FIELDS(Selector, mDynamic)

private:
    /// Runs the children one after another, until one succeeds or is still running. If a child stops the whole tree,
    /// `run.stopped` is set, and the result doesn't matter.
    NodeStatus OnExecute(TreeRun& run) override {
        const Children& children = GetChildren();
        // The child that was running in the last tick.
        const size_t previous = mCurrent;
        const size_t first = mDynamic ? 0 : previous;
        for (size_t i = first; i < children.size(); ++i) {
            const bool hasFailedBefore = i < previous;
            if (hasFailedBefore) children[i]->Reset();
            if (run.stopped) break;
            const NodeStatus status = children[i]->Execute(run);
            if (run.stopped) break;
            if (status == NodeStatus::Failure || status == NodeStatus::Error) continue;

            // Reset later children that have already run, so that they can run again when their turn comes.
            mCurrent = i;
            for (size_t later = i + 1; later <= previous; ++later) children[later]->Reset();
            return HasEnded(status) ? NodeStatus::Success : NodeStatus::Running;
        }
        // All children have failed. `OnReset` lets the next run start with the first one again.
        return NodeStatus::Failure;
    }

    void OnReset() override { mCurrent = 0; }

    bool mDynamic = false;
    /// Index of the current child. All children before it have failed.
    size_t mCurrent = 0;
};

/// Runs all its children in each tick until all have ended or, if `untilFirst` is set, until one has ended.
class Parallel final : public CompositeNode {
public:
    FIELDS(Parallel, mUntilFirst, mNodeTarget)

private:
    /// Runs all children that haven't ended yet. If a child stops the whole tree, `run.stopped` is set, and the result
    /// doesn't matter.
    NodeStatus OnExecute(TreeRun& run) override {
        bool isAnyRunning = false, hasAnyFailed = false;
        for (const auto& child : GetChildren()) {
            // A child that has already ended doesn't run again. `Execute` only returns its result.
            const NodeStatus status = child->Execute(run);
            if (run.stopped) break;
            if (!HasEnded(status)) {
                isAnyRunning = true;
                continue;
            }
            if (status != NodeStatus::Success) hasAnyFailed = true;
            if (!mUntilFirst) continue;

            // The first child has ended, so stop the others.
            for (const auto& other : GetChildren()) {
                if (other != child) other->Reset();
            }
            isAnyRunning = false;
            break;
        }
        if (isAnyRunning) return NodeStatus::Running;
        return hasAnyFailed ? NodeStatus::Failure : NodeStatus::Success;
    }

    bool mUntilFirst = false;
    int mNodeTarget = kOnTheClient;
};

/// Runs until its condition is true.
class WaitUntil final : public TreeNode {
    Shape GetShape() const override { return {.hasCondition = true}; }

    NodeStatus OnExecute(TreeRun& run) override {
        const NodeStatus status = TestCondition(run);
        return status == NodeStatus::Failure ? NodeStatus::Running : status;
    }
};

}  // namespace

REGISTER_NODE(BinarySelector)
REGISTER_NODE(Sequence)
REGISTER_NODE(Selector)
REGISTER_NODE(Parallel)
REGISTER_NODE(WaitUntil)

}  // namespace Quillory
