#include "actions/tree/Task.h"

#include "engine/base/Debug.h"
#include "engine/time/Time.h"

namespace Quillory {

double TreeRun::Now() const {
    return (paused ? pauseStart : Time::Now()) - pausedSeconds;
}

void Task::InitOnce(TreeRun& run) {
    if (!std::exchange(mRun, &run)) OnInit();
}

void Task::LogTaskError(const std::exception& error) const {
    Debug::LogException(error, Format("{0}: {1}", mRun->name, ClassName()));
}

float ActionTask::ElapsedTime() const {
    return Run() ? static_cast<float>(Run()->Now() - mStartTime) : 0;
}

NodeStatus ActionTask::Tick(TreeRun& run) {
    try {
        if (mStatus == NodeStatus::Resting) [[unlikely]] {
            InitOnce(run);
            if (run.stopped) return mStatus;
            mStatus = NodeStatus::Running;
            mStartTime = run.Now();
            OnExecute();
        }
        if (mStatus == NodeStatus::Running) OnUpdate();
    } catch (const std::exception& error) {
        LogTaskError(error);
        if (mStatus == NodeStatus::Running) Stop(NodeStatus::Error);
        else if (!run.stopped) mStatus = NodeStatus::Error;
    }
    return mStatus;
}

void ActionTask::Stop(NodeStatus status) {
    mStatus = status;
    try {
        OnStop();
    } catch (const std::exception& error) {
        LogTaskError(error);
        if (HasEnded(mStatus)) mStatus = NodeStatus::Error;
    }
}

void ActionTask::End(bool success) {
    if (mStatus == NodeStatus::Running) Stop(success ? NodeStatus::Success : NodeStatus::Failure);
}

void ActionTask::SucceedWithoutOnStop() {
    if (mStatus == NodeStatus::Running) mStatus = NodeStatus::Success;
}

void ActionTask::Reset() {
    if (mStatus == NodeStatus::Running) return Stop(NodeStatus::Resting);
    if (std::exchange(mStatus, NodeStatus::Resting) == NodeStatus::Resting) return;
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
        InitOnce(run);
        if (!run.stopped && !std::exchange(mEntered, true)) OnEnter();
        return !run.stopped && OnCheck() != invert ? NodeStatus::Success : NodeStatus::Failure;
    } catch (const std::exception& error) {
        LogTaskError(error);
        return NodeStatus::Error;
    }
}

void ConditionTask::Reset() {
    if (!std::exchange(mEntered, false)) return;
    try {
        OnLeave();
    } catch (const std::exception& error) {
        LogTaskError(error);
    }
}

}  // namespace Quillory
