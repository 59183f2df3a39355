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
    /// Goes on with a paused tree only: one that has stopped does not begin again.
    void Resume();
    void Update();
    /// Stops the running nodes before it returns. The action system releases the tree later.
    void Stop();
    /// Stops the running nodes, which learn why. Does nothing for a tree that has stopped.
    void Stop(PbProtocol::EInterruptType why);
    /// Begins again with the command's request, unless the stop has released the tree.
    void Reset(const ActionCommandV2& command);
    bool isStop() const;
    /// Whether the tree runs and has had no tick since its start.
    bool IsUnticked() const;
    /// The number of this run. Each start of a tree, and each `Reset`, has a higher one than all before.
    uint32_t RunNumber() const { return mRun; }
    /// Whether this run began after the other's, both in the fixed step that is under way.
    bool FollowsInStep(const ActionBehaviourTree& other) const;
    /// Whether no entity has the tree any more, so that it waits for the pool.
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
    /// When the run began, in seconds of fixed-step time.
    double mBegan = 0;
    bool mReleased = false;
};

}  // namespace Quillory
