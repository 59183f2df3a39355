#include "engine/tween/TweenAnimation.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void TweenAnimation::CreateTween() {
    mTween.Kill();
    mTween = Make();
    mTween.SetEase(ease).SetDelay(delay).SetAutoKill(false).OnComplete(Bind<&TweenAnimation::Complete>(this)).Pause();
}

void TweenAnimation::Restart() {
    if (!mTween) CreateTween();
    mTween.Restart();
}

void TweenAnimation::Start() {
    if (autoPlay && !mTween) Restart();
}

Tween TweenAnimation::Make() const {
    Transform& own = GetTransform();
    switch (kind) {
        case TweenKind::Move: return Tween::Move(own, endAt ? endAt->Position() : end, duration);
        case TweenKind::Rotate: return Tween::Rotate(own, endAt ? endAt->EulerAngles() : end, duration);
        case TweenKind::LocalRotate: return Tween::LocalRotate(own, endAt ? endAt->LocalEulerAngles() : end, duration);
        case TweenKind::Scale: return Tween::Scale(own, endAt ? endAt->LocalScale() : end, duration);
        default: return Tween::LocalMove(own, endAt ? endAt->LocalPosition() : end, duration);
    }
}

void TweenAnimation::Complete() {
    if (!onComplete.empty()) (receiver ? *receiver : Object()).SendMessage(onComplete, {.object = &Object()});
}

REGISTER_COMPONENT(TweenAnimation)

}  // namespace Quillory
