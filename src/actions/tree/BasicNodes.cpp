#include "actions/tree/BasicNodes.h"

namespace Quillory {

NodeStatus BinarySelector::OnExecute(TreeRun& run) {
    if (!mBranch || mDynamic) {
        TreeNode* chosen = GetChildren()[TestCondition(run) == NodeStatus::Success ? 0 : 1].get();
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
    NodeStatus OnExecute(TreeRun& run) override {
        const Children& children = GetChildren();
        if (mDynamic && !EarlierConditionsHold(run)) {
            if (!run.stopped) children[mCurrent]->Reset();
            return NodeStatus::Failure;
        }
        for (; mCurrent < children.size(); ++mCurrent) {
            const NodeStatus status = children[mCurrent]->Execute(run);
            if (!HasEnded(status)) return NodeStatus::Running;
            if (status != NodeStatus::Success) return NodeStatus::Failure;
        }
        return NodeStatus::Success;
    }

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
    size_t mCurrent = 0;
};

/// Runs its children one after another until one succeeds. If `mDynamic` is set, children that have already failed are
/// tried again in each tick.
class Selector final : public CompositeNode {
public:
    FIELDS(Selector, mDynamic)

private:
    NodeStatus OnExecute(TreeRun& run) override {
        const Children& children = GetChildren();
        const size_t running = mCurrent;
        for (size_t i = mDynamic ? 0 : running; i < children.size(); ++i) {
            if (i < running) children[i]->Reset();
            if (run.stopped) break;
            const NodeStatus status = children[i]->Execute(run);
            if (run.stopped) break;
            if (status == NodeStatus::Failure || status == NodeStatus::Error) continue;
            mCurrent = i;
            // Reset later children that have already run, so that they can run again when their turn comes.
            for (size_t later = i + 1; later <= running; ++later) children[later]->Reset();
            return HasEnded(status) ? NodeStatus::Success : NodeStatus::Running;
        }
        return NodeStatus::Failure;
    }

    void OnReset() override { mCurrent = 0; }

    bool mDynamic = false;
    size_t mCurrent = 0;
};

/// Runs all its children in each tick until all have ended or, if `untilFirst` is set, until one has ended.
class Parallel final : public CompositeNode {
public:
    FIELDS(Parallel, mUntilFirst, mNodeTarget)

private:
    NodeStatus OnExecute(TreeRun& run) override {
        bool running = false, failed = false;
        for (const auto& child : GetChildren()) {
            const NodeStatus status = child->Execute(run);
            if (run.stopped) break;
            if (!HasEnded(status)) {
                running = true;
                continue;
            }
            failed |= status != NodeStatus::Success;
            if (!mUntilFirst) continue;
            for (const auto& other : GetChildren()) {
                if (other != child) other->Reset();
            }
            running = false;
            break;
        }
        return running ? NodeStatus::Running : failed ? NodeStatus::Failure : NodeStatus::Success;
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
