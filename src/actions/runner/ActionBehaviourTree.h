#pragma once

#include "actions/runner/ActionV2Context.h"

namespace Quillory {

class Blackboard;
class TreeOwner;

/// One running action: its pooled tree object and its context.
class ActionBehaviourTree {
public:
    ActionV2Context actionContext;

    void Init(SceneObject& object, const ActionCommandV2& command, GameEntity& entity, const ActionDataConfig& config);

    void Start();
    void Pause();
    /// Only a paused tree: one that has stopped does not begin again.
    void Resume();
    void Update();
    /// The running nodes have stopped when this returns. The action system releases the tree later.
    void Stop();
    /// The same, and the nodes learn why. Nothing for a tree that has stopped.
    void Stop(PbProtocol::EInterruptType why);
    /// Begins again with the command's request, unless the stop has released the tree.
    void Reset(const ActionCommandV2& command);
    bool isStop() const;
    /// It runs, and has had no tick since its start.
    bool IsUnticked() const;
    /// Each start of a tree, and each `Reset`, has a higher one than all before.
    uint32_t RunNumber() const { return mRun; }
    /// It began after the other's run, in the same fixed step.
    bool FollowsInStep(const ActionBehaviourTree& other) const { return mRun > other.mRun && mBegan == other.mBegan; }
    /// No entity has it any more, and it waits for the pool.
    bool IsReleased() const { return mReleased; }

    Blackboard* GetBlackboard() const { return blackBoard.Get(); }

private:
    friend class ActionV2CachePool;

    void BeginRun();
    void Clear();

    Ref<SceneObject> actionGobj;
    Ref<Blackboard> blackBoard;
    Ref<TreeOwner> treeOwner;
    std::string profileTreeName;
    uint32_t mRun = 0;
    /// Fixed-step time.
    double mBegan = 0;
    bool mReleased = false;
};

}  // namespace Quillory
