#pragma once

#include "actions/tree/BehaviourTree.h"
#include "assets/pools/PoolItem.h"

namespace Quillory {

/// Runs its stored graph, or a tree set with `SetTree`. Uses the blackboard of its object unless another one is set.
/// Doesn't update automatically: other code must call `Tick`, which also works on inactive objects.
class TreeOwner final : public Component {
public:
    FIELDS(TreeOwner, mGraph)

    ~TreeOwner() override;

    /// Returns the tree that was set with `SetTree`. If there is none, returns a tree made from the stored graph, which
    /// may be empty.
    BehaviourTree& Tree();

    /// Stops the current tree, and replaces it with one from `CreationUtility`. Null restores the stored graph.
    void SetTree(const PoolItem& tree);
    /// Returns the tree set with `SetTree`, so that the caller can return it to the pool.
    const PoolItem& PooledTree() const { return mPooledTree; }
    /// Sets the blackboard for the next start. Null selects the one on this object.
    void SetBlackboard(Blackboard* blackboard) { mBlackboard = blackboard; }
    Blackboard* GetBlackboard() const;

    /// Starts the tree, but doesn't tick it yet. Resumes a paused tree. Does nothing if the tree is already running or
    /// has no root.
    void StartTree();
    /// Pauses the tree, which then ignores ticks. `IsRunning` still returns true.
    void Pause();
    /// Runs the root once. If the root has ended, stops the tree unless its graph repeats.
    void Tick();
    /// Stops the tree. By the time this returns, `OnStop` has been called for all running tasks.
    void Stop();

    bool IsRunning() const;
    /// Returns the status of the root after the last tick. `Resting` if the tree hasn't been ticked since its start.
    NodeStatus RootStatus() const;

private:
    void OnDestroy() override;

    TreeGraph mGraph;
    /// The current tree, created on first use.
    std::shared_ptr<BehaviourTree> mTree;
    PoolItem mPooledTree;
    Ref<Blackboard> mBlackboard;
};

}  // namespace Quillory
