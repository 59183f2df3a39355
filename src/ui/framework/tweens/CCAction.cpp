#include "ui/framework/tweens/CCAction.h"

#include "core/lua/binding/ScriptExport.h"
#include "engine/base/Debug.h"

namespace Quillory {

void CCAction::SetIsEnd(bool end) {
    mIsEnd = end;
    mAffectedByStopAll = false;
}

void CCAction::Rewind(Transform* target) {
    mTarget = target;
    mFirstTick = true;
    mIsEnd = false;
    mElapsed = 0;
}

void CCAction::SetTarget(Transform* target) {
    if (!target) return Debug::LogError("传入 Transfrom 为空 请检查");
    Rewind(target);
    isTimeScale = false;
    TimeScale = 1;
}

void CCAction::Start() {
    mFirstTick = false;
    mIsEnd = true;
    if (mTarget) SetTarget(mTarget.Get());
}

void CCAction::Step(float dt) {
    // If `isTimeScale` is true, the manager has already scaled `dt`.
    const float scaledDt = isTimeScale ? dt : TimeScale * dt;
    Advance(dt, scaledDt, /*passesRatio=*/true);
}

void CCAction::Advance(float dt, float scaledDt, bool passesRatio) {
    if (mIsPause || !mTarget) return;
    if (mFirstTick) {
        mFirstTick = false;
        StartRun();
        OnUpdate(0);
        // The action's time scale only applies from the second frame on.
        mElapsed = dt;
    } else {
        mElapsed += scaledDt;
    }

    const float ratio = mDuration > 0 ? std::min(1.0f, mElapsed / mDuration) : 1;
    if (!mIsEnd) OnUpdate(passesRatio ? ratio : dt);
    if (mElapsed < mDuration) return;

    EndRun();
    OnComplete();
    // The manager doesn't advance the action any further.
    mIsEnd = true;
}

SCRIPT_CLASS(CCAction) {
    exports.Function<&CCAction::Stop>();
    exports.Function<&CCAction::Pause>();
    exports.Function<&CCAction::Resume>();
    exports.Property<&CCAction::IsEnd, &CCAction::SetIsEnd>("IsEnd");
    exports.Property<&CCAction::OnComplete>();
}

}  // namespace Quillory
