#pragma once

#include "actions/runner/ActionV2Context.h"

namespace Quillory {

class Blackboard;
class TreeOwner;

/// A running action: its context, and a pooled object with its behaviour tree.
class ActionBehaviourTree {
public:
    ActionV2Context actionContext;

    void Init(SceneObject& object, const ActionCommandV2& command, GameEntity& entity, const ActionDataConfig& config);

    void Start();
    void Pause();
    /// Resumes a paused tree. Doesn't restart a tree that has stopped.
    void Resume();
    void Update();
    /// Stops the running nodes immediately. The action system releases the tree later.
    void Stop();
    /// Stops the running nodes, which can read the reason from the context. Does nothing if the tree has already
    /// stopped.
    void Stop(PbProtocol::EInterruptType reason);
    /// Stops the tree, and restarts it with the command's request unless the stop handlers have released the tree.
    void Reset(const ActionCommandV2& command);
    bool isStop() const;
    /// Returns whether the tree is running, but hasn't been ticked since its start.
    bool IsUnticked() const;
    /// Returns the number of this run. The number increases with each start or `Reset` of any tree.
    uint32_t RunNumber() const { return mRun; }
    /// Returns whether this tree and `other` were both started in the current fixed step, and `other` was started
    /// first.
    bool StartedLaterInSameStep(const ActionBehaviourTree& other) const;
    /// Returns whether the tree no longer belongs to an entity, and is about to return to the pool.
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
    /// Fixed-step time in seconds at which the run started.
    double mStartTime = 0;
    bool mReleased = false;
};

}  // namespace Quillory
