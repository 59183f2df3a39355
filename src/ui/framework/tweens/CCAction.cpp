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
    Advance(dt, isTimeScale ? dt : TimeScale * dt, true);
}

void CCAction::Advance(float dt, float laterDt, bool byRatio) {
    if (mIsPause || !mTarget) return;
    if (std::exchange(mFirstTick, false)) {
        StartRun();
        OnUpdate(0);
        mElapsed = dt;
    } else {
        mElapsed += laterDt;
    }
    const float ratio = mDuration > 0 ? std::min(1.0f, mElapsed / mDuration) : 1;
    if (!mIsEnd) OnUpdate(byRatio ? ratio : dt);
    if (mElapsed < mDuration) return;
    EndRun();
    OnComplete();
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
