#include "actions/tree/Task.h"

#include "engine/base/Debug.h"
#include "engine/time/Time.h"

namespace Quillory {

double TreeRun::Now() const {
    const double now = paused ? pauseStart : Time::Now();
    return now - pausedSeconds;
}

void Task::InitOnce(TreeRun& run) {
    const bool isFirstCall = !mRun;
    mRun = &run;
    if (isFirstCall) OnInit();
}

void Task::LogTaskError(const std::exception& error) const {
    Debug::LogException(error, Format("{0}: {1}", mRun->name, ClassName()));
}

float ActionTask::ElapsedTime() const {
    return Run() ? static_cast<float>(Run()->Now() - mStartTime) : 0;
}

// Runs the task for one tick, and returns its status.
NodeStatus ActionTask::Tick(TreeRun& run) {
    try {
        if (mStatus == NodeStatus::Resting) [[unlikely]] {
            InitOnce(run);
            if (run.stopped) return mStatus;
            mStatus = NodeStatus::Running;
            mStartTime = run.Now();
            OnExecute();
        }
        // `OnExecute` may already have ended the task.
        if (mStatus == NodeStatus::Running) OnUpdate();
    } catch (const std::exception& error) {
        LogTaskError(error);
        if (mStatus == NodeStatus::Running) {
            Stop(NodeStatus::Error);
        } else if (!run.stopped) {
            // Either `OnInit` has failed, or the task had already ended. In both cases, `OnStop` must not be called.
            mStatus = NodeStatus::Error;
        }
        // If the tree was stopped, the task has already been reset, and keeps the status Resting.
    }
    return mStatus;
}

void ActionTask::Stop(NodeStatus status) {
    mStatus = status;
    try {
        OnStop();
    } catch (const std::exception& error) {
        LogTaskError(error);
        // During a reset, the status is Resting and must stay so. Otherwise, the next run would fail immediately.
        if (HasEnded(mStatus)) mStatus = NodeStatus::Error;
    }
}

void ActionTask::End(bool success) {
    if (mStatus == NodeStatus::Running) Stop(success ? NodeStatus::Success : NodeStatus::Failure);
}

void ActionTask::Skip() {
    if (mStatus == NodeStatus::Running) mStatus = NodeStatus::Success;
}

// Lets the task start again the next time it is ticked. If it is still running, stops it first.
void ActionTask::Reset() {
    if (mStatus == NodeStatus::Running) return Stop(NodeStatus::Resting);

    // If the task has already ended, `OnStop` was called then. Despite its name, `OnForcedStop` is for this case.
    const bool hasEnded = HasEnded(mStatus);
    mStatus = NodeStatus::Resting;
    if (!hasEnded) return;
    try {
        OnForcedStop();
    } catch (const std::exception& error) {
        LogTaskError(error);
    }
}

void ActionTask::Pause() {
    if (mStatus != NodeStatus::Running) return;
    try {
        OnPause();
    } catch (const std::exception& error) {
        LogTaskError(error);
        if (mStatus == NodeStatus::Running) Stop(NodeStatus::Error);
    }
}

NodeStatus ConditionTask::Test(TreeRun& run) {
    try {
        // Each hook may stop the tree. Then don't call the next one; the caller ignores the result.
        InitOnce(run);
        if (run.stopped) return NodeStatus::Failure;
        if (!mEntered) {
            mEntered = true;
            OnEnter();
            if (run.stopped) return NodeStatus::Failure;
        }
        const bool isTrue = OnCheck() != invert;
        return isTrue ? NodeStatus::Success : NodeStatus::Failure;
    } catch (const std::exception& error) {
        LogTaskError(error);
        return NodeStatus::Error;
    }
}

void ConditionTask::Reset() {
    if (!mEntered) return;
    mEntered = false;
    try {
        OnLeave();
    } catch (const std::exception& error) {
        LogTaskError(error);
    }
}

}  // namespace Quillory
