#pragma once

#include "actions/tree/TreePart.h"
#include "actions/tree/TreeRun.h"

namespace Quillory {

class BoundParameterBase;

/// Base class of tasks, which do the work of a leaf. Exceptions in a hook are logged, and set the task's status to
/// Error.
///
/// A task may stop its tree, release it or destroy its owner. Store entities as `EntityRef` and their components as
/// `Ref`, never as pointers, because they may be destroyed before the task stops.
class Task : public TreePart {
public:
    /// Returns the tree's variables. Only valid once `OnInit` has been called.
    BlackboardVariables& GetBlackboard() const { return need(mRun, "tree of a task").GetVariables(); }
    /// Returns the tree's owner. Null before `OnInit`, and after the owner has been destroyed.
    TreeOwner* Owner() const { return mRun ? mRun->owner.Get() : nullptr; }

    const std::vector<const BoundParameterBase*>& Parameters() const { return mParameters; }
    /// Draws debug information for developers.
    virtual void DrawDebug() {}

protected:
    /// Called once in the task's lifetime, when the tree first reaches it.
    virtual void OnInit() {}

    TreeRun* Run() const { return mRun; }
    /// Calls `OnInit` if it hasn't been called yet.
    void InitOnce(TreeRun& run);
    void LogTaskError(const std::exception& error) const;

private:
    friend class BoundParameterBase;
    friend class TreeNode;

    virtual void Reset() = 0;
    virtual void Pause() {}

    TreeRun* mRun = nullptr;
    std::vector<const BoundParameterBase*> mParameters;
};

/// A task that runs until it ends on its own or is reset.
class ActionTask : public Task {
public:
    NodeStatus Status() const { return mStatus; }
    /// Returns the seconds since the task started, excluding pauses.
    float ElapsedTime() const;

    NodeStatus Tick(TreeRun& run);

protected:
    virtual void OnExecute() {}
    /// Called in each tick while the task is running, including the tick in which it started.
    virtual void OnUpdate() {}
    /// Called once per run, when the task succeeds, fails, throws an exception or is reset. Not called after `Skip`.
    virtual void OnStop() {}
    /// Despite its name, only called when a task is reset after it has already ended. If it is still running, `OnStop`
    /// is called instead.
    virtual void OnForcedStop() {}
    virtual void OnPause() {}

    // These end the task. They do nothing if it isn't running.

    void Succeed() { End(true); }
    void Fail() { End(false); }
    /// Succeeds or fails.
    void End(bool success);
    /// Succeeds without calling `OnStop`. For a task that has nothing to do: it hasn't changed anything, so `OnStop`
    /// has nothing to undo.
    void Skip();

private:
    void Reset() final;
    void Pause() final;
    void Stop(NodeStatus status);

    /// `Resting` if the task hasn't started since its last reset.
    NodeStatus mStatus = NodeStatus::Resting;
    double mStartTime = 0;
};

/// A task that tests a condition.
class ConditionTask : public Task {
public:
    FIELDS(ConditionTask, invert)

    /// Tests the condition. Returns Success, Failure or, after an exception, Error.
    NodeStatus Test(TreeRun& run);

    bool invert = false;

protected:
    /// Called before the first test after a reset.
    virtual void OnEnter() {}
    virtual bool OnCheck() = 0;
    /// Called on reset if the condition has been tested.
    virtual void OnLeave() {}

private:
    void Reset() final;

    bool mEntered = false;
};

class BoundParameterBase {
public:
    BoundParameterBase(Task* task, std::string_view name) : name(name), mTask(*task) {
        task->mParameters.push_back(this);
    }
    BoundParameterBase(const BoundParameterBase&) = delete;

    std::string name;

protected:
    Task& mTask;
};

/// A member of a task that refers to a blackboard variable, such as `BoundParameter<GameEntity> mTarget{this,
/// "TargetEntity"}`. Looks the variable up on each access.
template <class T>
class BoundParameter : public BoundParameterBase {
public:
    using BoundParameterBase::BoundParameterBase;

    auto Get() const { return mTask.GetBlackboard().template Get<T>(name); }
    /// Sets the variable. Does nothing if the blackboard doesn't contain it.
    void Set(const BlackboardValue& value) const { mTask.GetBlackboard().Set(name, value); }
};

}  // namespace Quillory
