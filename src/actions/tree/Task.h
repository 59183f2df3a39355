#pragma once

#include "actions/tree/TreePart.h"
#include "actions/tree/TreeRun.h"

namespace Quillory {

class BoundParameterBase;

/// The work of a leaf. An error that leaves a hook is logged, and the task answers Error.
///
/// A task may stop its own tree, give it back or destroy its owner. It keeps `EntityRef` and `Ref`, never a pointer to
/// an entity's component: it can be stopped after those are gone.
class Task : public TreePart {
public:
    /// The tree's variables and its owner, from `OnInit` on. The owner is none once it is destroyed.
    Variables& GetBlackboard() const { return need(mRun, "tree of a task").GetVariables(); }
    TreeOwner* Owner() const { return mRun ? mRun->owner.Get() : nullptr; }

    const std::vector<const BoundParameterBase*>& Parameters() const { return mParameters; }
    /// Hands what the task would show a developer to the debug-draw list.
    virtual void DrawDebug() {}

protected:
    /// Comes once in the life of the object, when the tree first reaches it.
    virtual void OnInit() {}

    TreeRun* Run() const { return mRun; }
    /// Runs `OnInit` if it is due.
    void Join(TreeRun& run);
    void LogEscaped(const std::exception& error) const;

private:
    friend class BoundParameterBase;
    friend class TreeNode;

    virtual void Reset() = 0;
    virtual void Pause() {}

    TreeRun* mRun = nullptr;
    std::vector<const BoundParameterBase*> mParameters;
};

/// A task that runs until it ends itself or is reset.
class ActionTask : public Task {
public:
    NodeStatus Status() const { return mStatus; }
    /// Seconds since the task's start, without pauses.
    float ElapsedTime() const;

    NodeStatus Tick(TreeRun& run);

protected:
    virtual void OnExecute() {}
    /// Comes in each tick, in that of `OnExecute` too, if the task still runs.
    virtual void OnUpdate() {}
    /// Comes once for each run that ends by `End`, an error or a reset.
    virtual void OnStop() {}
    /// Comes at the reset of a task that has ended before.
    virtual void OnForcedStop() {}
    virtual void OnPause() {}

    /// Sets the status and runs `OnStop`; does nothing unless the task runs.
    void End(bool success);
    /// Ends the task with success, without `OnStop`.
    void FinishAtOnce();

private:
    void Reset() final;
    void Pause() final;
    void Stop(NodeStatus status);

    /// The task's status. Resting is also "not started since the last reset".
    NodeStatus mStatus = NodeStatus::Resting;
    double mStartTime = 0;
};

/// A task that answers true or false.
class ConditionTask : public Task {
public:
    FIELDS(ConditionTask, invert)

    /// Tests the condition: Success, Failure or Error.
    NodeStatus Test(TreeRun& run);

    bool invert = false;

protected:
    /// Comes at the first test since the last reset.
    virtual void OnEnter() {}
    virtual bool OnCheck() = 0;
    /// Comes at the reset after a test.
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

/// A member of a task that stands for a variable, which is looked up at each use:
/// `BoundParameter<GameEntity> mTarget{this, "TargetEntity"}`.
template <class T>
class BoundParameter : public BoundParameterBase {
public:
    using BoundParameterBase::BoundParameterBase;

    auto Get() const { return mTask.GetBlackboard().template Get<T>(name); }
    /// Does nothing while the blackboard lacks the variable.
    void Set(const BlackboardValue& value) const { mTask.GetBlackboard().Set(name, value); }
};

}  // namespace Quillory
