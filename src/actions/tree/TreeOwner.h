#pragma once

#include "actions/tree/BehaviourTree.h"
#include "assets/pools/PoolObject.h"

namespace Quillory {

/// Runs its stored graph, or a tree that it is given, on the blackboard of its object or a given one. It has no frame
/// callbacks: its user ticks it, active or not.
class TreeOwner final : public Component {
public:
    FIELDS(TreeOwner, mGraph)

    ~TreeOwner() override;

    /// The tree that it runs: the given one, else its own, which has no root without a stored graph.
    BehaviourTree& Tree();

    /// Takes a tree of `CreationUtility`, or none to take it off. Stops the present one.
    void SetTree(const PoolObject& tree);
    /// The given tree, which goes back to the pool.
    const PoolObject& GivenTree() const { return mGiven; }
    /// Sets the blackboard for the runs from the next start on; none for that of the object.
    void SetBlackboard(Blackboard* blackboard) { mBlackboard = blackboard; }
    Blackboard* GetBlackboard() const;

    /// Begins a run and ticks nothing. Resumes a paused tree; does nothing to a running one or one without a root.
    void StartTree();
    /// Pauses the tree, which still counts as running, and ignores ticks.
    void Pause();
    /// Runs the root once. When that ends the owner stops, unless the graph repeats.
    void Tick();
    /// Stops the tree: every running task has had its `OnStop` when this returns.
    void Stop();

    bool IsRunning() const;
    /// The root's last answer; Resting from a start to the first tick.
    NodeStatus RootStatus() const;

private:
    void OnDestroy() override;

    TreeGraph mGraph;
    /// The tree that runs, made when first needed.
    std::shared_ptr<BehaviourTree> mTree;
    PoolObject mGiven;
    Ref<Blackboard> mBlackboard;
};

}  // namespace Quillory
