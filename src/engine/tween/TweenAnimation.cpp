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
    Transform& transform = GetTransform();
    switch (kind) {
        case TweenKind::Move: return Tween::Move(transform, endAt ? endAt->Position() : end, duration);
        case TweenKind::Rotate: return Tween::Rotate(transform, endAt ? endAt->EulerAngles() : end, duration);
        case TweenKind::LocalRotate:
            return Tween::LocalRotate(transform, endAt ? endAt->LocalEulerAngles() : end, duration);
        case TweenKind::Scale: return Tween::Scale(transform, endAt ? endAt->LocalScale() : end, duration);
        default: return Tween::LocalMove(transform, endAt ? endAt->LocalPosition() : end, duration);
    }
}

void TweenAnimation::Complete() {
    if (!onComplete.empty()) (receiver ? *receiver : Object()).SendMessage(onComplete, {.object = &Object()});
}

REGISTER_COMPONENT(TweenAnimation)

}  // namespace Quillory
