#pragma once

#include "actions/tree/BehaviourTree.h"
#include "assets/pools/PoolObject.h"

namespace Quillory {

/// Runs its stored graph, or a tree that was set with `SetTree`. Uses the blackboard of its object, unless another one
/// was set. Doesn't update automatically: its user calls `Tick`, which also works on inactive objects.
class TreeOwner final : public Component {
public:
    FIELDS(TreeOwner, mGraph)

    ~TreeOwner() override;

    /// Returns the tree that was set with `SetTree` or, if there is none, the tree of the stored graph, which may have
    /// no root.
    BehaviourTree& Tree();

    /// Stops the current tree and replaces it with one from `CreationUtility`. Null selects the stored graph again.
    void SetTree(const PoolObject& tree);
    /// Returns the tree that was set with `SetTree`, so that the caller can return it to the pool.
    const PoolObject& PooledTree() const { return mPooledTree; }
    /// Sets the blackboard for the next start. Null selects the one on this object.
    void SetBlackboard(Blackboard* blackboard) { mBlackboard = blackboard; }
    Blackboard* GetBlackboard() const;

    /// Starts the tree, but doesn't tick it yet. Resumes a paused tree. Does nothing if the tree is already running or
    /// has no root.
    void StartTree();
    /// Pauses the tree, which then ignores ticks. `IsRunning` still returns true.
    void Pause();
    /// Runs the root once. If the root has then ended, the tree stops, unless its graph repeats.
    void Tick();
    /// Stops the tree. `OnStop` has been called for all running tasks when this returns.
    void Stop();

    bool IsRunning() const;
    /// Returns the last status of the root. Resting between the start and the first tick.
    NodeStatus RootStatus() const;

private:
    void OnDestroy() override;

    TreeGraph mGraph;
    /// The current tree. Created when it is first needed.
    std::shared_ptr<BehaviourTree> mTree;
    PoolObject mPooledTree;
    Ref<Blackboard> mBlackboard;
};

}  // namespace Quillory
