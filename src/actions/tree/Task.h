#pragma once

#include "actions/tree/TreePart.h"
#include "actions/tree/TreeRun.h"

namespace Quillory {

class BoundParameterBase;

/// Base class of tasks, which do the work of a leaf. Exceptions in a hook are logged, and the task's status becomes
/// Error.
///
/// A task may stop its tree, release it or destroy its owner. Store entities as `EntityRef` and their components as
/// `Ref`, never as pointers: they may be destroyed before the task stops.
class Task : public TreePart {
public:
    /// Returns the variables of the tree. Only valid from `OnInit` on.
    Variables& GetBlackboard() const { return need(mRun, "tree of a task").GetVariables(); }
    /// Returns the owner of the tree. Null before `OnInit` and after the owner's destruction.
    TreeOwner* Owner() const { return mRun ? mRun->owner.Get() : nullptr; }

    const std::vector<const BoundParameterBase*>& Parameters() const { return mParameters; }
    /// Draws debug information for developers.
    virtual void DrawDebug() {}

protected:
    /// Called once in the task's lifetime, when the tree first reaches it.
    virtual void OnInit() {}

    TreeRun* Run() const { return mRun; }
    /// Calls `OnInit` if that hasn't happened yet.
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
    /// Returns the seconds since the task's start, without pauses.
    float ElapsedTime() const;

    NodeStatus Tick(TreeRun& run);

protected:
    virtual void OnExecute() {}
    /// Called in each tick while the task is running, including the one in which it started.
    virtual void OnUpdate() {}
    /// Called once for each run that ends with `End`, an exception or a reset.
    virtual void OnStop() {}
    /// Called when a task that has already ended is reset.
    virtual void OnForcedStop() {}
    virtual void OnPause() {}

    /// Ends the task and calls `OnStop`. Does nothing if the task isn't running.
    void End(bool success);
    /// Ends the task with success, but without calling `OnStop`.
    void FinishAtOnce();

private:
    void Reset() final;
    void Pause() final;
    void Stop(NodeStatus status);

    /// Resting if the task hasn't been started since the last reset.
    NodeStatus mStatus = NodeStatus::Resting;
    double mStartTime = 0;
};

/// A task that tests a condition.
class ConditionTask : public Task {
public:
    FIELDS(ConditionTask, invert)

    /// Returns Success, Failure or Error.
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

/// A member of a task that refers to a variable of the blackboard. The variable is looked up at each access:
/// `BoundParameter<GameEntity> mTarget{this, "TargetEntity"}`.
template <class T>
class BoundParameter : public BoundParameterBase {
public:
    using BoundParameterBase::BoundParameterBase;

    auto Get() const { return mTask.GetBlackboard().template Get<T>(name); }
    /// Does nothing if the blackboard doesn't contain the variable.
    void Set(const BlackboardValue& value) const { mTask.GetBlackboard().Set(name, value); }
};

}  // namespace Quillory
