#pragma once

#include <memory>

#include "engine/base/Delegate.h"
#include "engine/base/Ref.h"
#include "engine/scene/Transform.h"

namespace Quillory {

/// Changes something about one transform over a time. `CCFunction` makes and starts the usual ones.
class CCAction : public Tracked {
public:
    explicit CCAction(float duration = 0) : mDuration(duration) {}
    virtual ~CCAction() = default;

    Transform* GetTarget() const { return mTarget.Get(); }
    float Duration() const { return mDuration; }
    float Elapsed() const { return mElapsed; }
    bool IsEnd() const { return mIsEnd; }
    /// Ends the action, or lets it go on. Either way, `StopAllAction` does not reach it any more.
    void SetIsEnd(bool end);
    void SetComplete(OwnedDelegate<void()> callback) { OnComplete = std::move(callback); }

    void AssignTarget(Transform* target) { mTarget = target; }
    /// Makes the action ready to run on this target, from its start and at normal speed.
    virtual void SetTarget(Transform* target);
    /// Makes the action ready again on its target; without one it counts as ended.
    void Start();
    void Pause() { mIsPause = true; }
    void Resume() { mIsPause = false; }
    /// Ends the action, and calls nothing back.
    virtual void Stop() { mIsEnd = true; }
    virtual void Step(float dt);

    /// Called once when the action has run to its end.
    OwnedDelegate<void()> OnComplete;
    /// Whether the action follows the manager's scale in place of its own.
    bool isTimeScale = false;
    float TimeScale = 1;

protected:
    /// These three are called only while the target lives.
    virtual void StartRun() {}
    virtual void OnUpdate(float /*ratio*/) {}
    virtual void EndRun() {}

    Transform& Target() const { return *mTarget; }
    /// `SetTarget` that leaves the time scales alone.
    void Rewind(Transform* target);
    /// The first step counts `dt` and later ones `laterDt`. `OnUpdate` gets the ratio, or else `dt`.
    void Advance(float dt, float laterDt, bool byRatio);

    float mDuration;
    float mElapsed = 0;
    bool mIsEnd = false;
    bool mIsPause = false;

private:
    friend class CCActionMgr;

    Ref<Transform> mTarget;
    bool mFirstTick = true;
    bool mIndexed = false;
};

/// An action whose `OnUpdate` gets the seconds of the step, and that has no time scale of its own.
class CCActionTime : public CCAction {
public:
    using CCAction::CCAction;

    void Step(float dt) override { Advance(dt, dt, false); }
};

}  // namespace Quillory
