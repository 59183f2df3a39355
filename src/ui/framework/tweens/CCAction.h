#pragma once

#include <memory>

#include "engine/base/Delegate.h"
#include "engine/base/Ref.h"
#include "engine/scene/Transform.h"

namespace Quillory {

/// Animates a property of a transform over time. `CCFunction` creates and starts the common actions.
class CCAction : public Tracked {
public:
    explicit CCAction(float duration = 0) : mDuration(duration) {}
    virtual ~CCAction() = default;

    Transform* GetTarget() const { return mTarget.Get(); }
    float Duration() const { return mDuration; }
    float Elapsed() const { return mElapsed; }
    bool IsEnd() const { return mIsEnd; }
    /// Sets whether the action has ended. After any call of this function, `StopAllAction` ignores the action.
    void SetIsEnd(bool end);
    void SetComplete(OwnedDelegate<void()> callback) { OnComplete = std::move(callback); }

    void AssignTarget(Transform* target) { mTarget = target; }
    /// Sets the target, and resets the action to its start and to normal speed.
    virtual void SetTarget(Transform* target);
    /// Restarts the action on its target. If there is no target, only marks the action as ended.
    void Start();
    void Pause() { mIsPause = true; }
    void Resume() { mIsPause = false; }
    /// Ends the action without calling `OnComplete`.
    virtual void Stop() { mIsEnd = true; }
    /// Advances the action by one frame. `dt` is the time since the last frame in seconds.
    virtual void Step(float dt);

    /// Called once the action has run for its full duration.
    OwnedDelegate<void()> OnComplete;
    /// Whether the action uses the manager's time scale instead of its own.
    bool isTimeScale = false;
    float TimeScale = 1;

protected:
    // The next three functions are only called while the target exists.
    virtual void StartRun() {}
    virtual void OnUpdate(float /*ratio*/) {}
    virtual void EndRun() {}

    Transform& Target() const { return *mTarget; }
    /// Sets the target, and resets the action to its start. Unlike `SetTarget`, keeps the action's time scale.
    void Rewind(Transform* target);
    /// Advances the action by one frame, and calls `OnUpdate`. `dt` is the time since the last frame in seconds, and
    /// `scaledDt` the same time multiplied by the action's time scale. If `passesRatio` is true, `OnUpdate` receives
    /// the action's progress from 0 to 1, otherwise `dt`.
    void Advance(float dt, float scaledDt, bool passesRatio);

    float mDuration;
    float mElapsed = 0;
    bool mIsEnd = false;
    bool mIsPause = false;

private:
    friend class CCActionMgr;

    Ref<Transform> mTarget;
    /// Whether the next frame is the action's first one.
    bool mFirstTick = true;
    /// Whether `StopAllAction` stops the action.
    bool mAffectedByStopAll = false;
};

/// An action that ignores its `TimeScale`. Its `OnUpdate` receives the duration of each step in seconds.
class CCActionTime : public CCAction {
public:
    using CCAction::CCAction;

    void Step(float dt) override { Advance(dt, /*scaledDt=*/dt, /*passesRatio=*/false); }
};

}  // namespace Quillory
