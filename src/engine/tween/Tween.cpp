#include "engine/tween/Tween.h"

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/math/Numbers.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"
#include "engine/tween/TweenState.h"

namespace Quillory {

namespace {

using TweenValue = TweenState::Value;

/// All tweens that weren't killed and aren't part of a sequence, in order of creation. Includes paused tweens.
struct RunningTweens : Tracked {
    RunningTweens() { FrameLoop::Add(FrameStage::Tweens, Bind<void(), &RunningTweens::Step>(this)); }

    void Step() {
        for (size_t i = 0, count = all.size(); i < count; ++i) {
            TweenState& tween = *all[i];
            if (!tween.killed && !tween.inSequence) tween.Advance(Time::DeltaTime());
        }
        std::erase_if(all, [](const auto& tween) { return tween->killed || tween->inSequence; });
    }

    std::vector<std::shared_ptr<TweenState>> all;
};

TweenValue Widened(double number) {
    return {number};
}
TweenValue Widened(const Vector3& v) {
    return {v.x, v.y, v.z};
}

template <class T>
T Narrowed(const TweenValue& value) {
    if constexpr (std::is_same_v<T, Vector3>) {
        return {float(value[0]), float(value[1]), float(value[2])};
    } else if constexpr (std::is_same_v<T, int32_t>) {
        return RoundToInt(value[0]);
    } else {
        return float(value[0]);
    }
}

template <class T>
struct CallbackTarget final : TweenState::Target {
    CallbackTarget(Delegate<T()> getter, Tween::Setter<T> setter) : get(std::move(getter)), set(std::move(setter)) {}

    bool Alive() const override { return get.Alive() && set.Alive(); }
    TweenValue Read() const override { return Widened(get.CallOr({})); }
    void Write(const TweenValue& value) const override { set(Narrowed<T>(value)); }

    Delegate<T()> get;
    Tween::Setter<T> set;
};

template <auto Get, auto Set>
struct TransformTarget final : TweenState::Target {
    explicit TransformTarget(Transform& moved) : object(&moved.Object()) {}

    bool Alive() const override { return bool(object); }
    TweenValue Read() const override { return Widened((object->GetTransform().*Get)()); }
    void Write(const TweenValue& value) const override { (object->GetTransform().*Set)(Narrowed<Vector3>(value)); }

    Ref<SceneObject> object;
};

float TweenSeconds(float seconds) {
    return seconds > 0 ? seconds : 0;
}

std::shared_ptr<TweenState> NewTween(std::unique_ptr<TweenState::Target> target, const TweenValue& end,
                                     float duration) {
    auto state = std::make_shared<TweenState>();
    state->target = std::move(target);
    state->end = end;
    state->duration = TweenSeconds(duration);
    Runtime::State<RunningTweens>().all.push_back(state);
    return state;
}

template <class T>
auto NewCallbackTween(Delegate<T()> get, Tween::Setter<T> set, const T& end, float duration) {
    return NewTween(std::make_unique<CallbackTarget<T>>(std::move(get), std::move(set)), Widened(end), duration);
}

template <auto Get, auto Set>
auto NewTransformTween(Transform& transform, const Vector3& end, float duration, bool isAngle = false) {
    auto state = NewTween(std::make_unique<TransformTarget<Get, Set>>(transform), Widened(end), duration);
    state->object = &transform.Object();
    state->isAngle = isAngle;
    return state;
}

}  // namespace

Tween::Tween(const std::shared_ptr<TweenState>& state) : mState(state) {}

Tween Tween::Float(Getter<float> get, Setter<float> set, float end, float duration) {
    return Tween(NewCallbackTween<float>(std::move(get), std::move(set), end, duration));
}

Tween Tween::Float(float start, float end, float duration, Setter<float> set) {
    return Tween(NewCallbackTween<float>([start] { return start; }, std::move(set), end, duration));
}

Tween Tween::Int(Getter<int32_t> get, Setter<int32_t> set, int32_t end, float duration) {
    return Tween(NewCallbackTween(std::move(get), std::move(set), end, duration));
}

Tween Tween::Move(Transform& transform, const Vector3& end, float duration) {
    return Tween(NewTransformTween<&Transform::Position, &Transform::SetPosition>(transform, end, duration));
}

Tween Tween::LocalMove(Transform& transform, const Vector3& end, float duration) {
    return Tween(NewTransformTween<&Transform::LocalPosition, &Transform::SetLocalPosition>(transform, end, duration));
}

Tween Tween::Rotate(Transform& transform, const Vector3& degrees, float duration) {
    return Tween(
        NewTransformTween<&Transform::EulerAngles, &Transform::SetEulerAngles>(transform, degrees, duration, true));
}

Tween Tween::LocalRotate(Transform& transform, const Vector3& degrees, float duration) {
    return Tween(NewTransformTween<&Transform::LocalEulerAngles, &Transform::SetLocalEulerAngles>(transform, degrees,
                                                                                                  duration, true));
}

Tween Tween::Scale(Transform& transform, const Vector3& end, float duration) {
    return Tween(NewTransformTween<&Transform::LocalScale, &Transform::SetLocalScale>(transform, end, duration));
}

Tween Tween::Sequence() {
    return Tween(NewTween(nullptr, {}, 0));
}

const Tween& Tween::Insert(float at, const Tween& part) const {
    if (!*this || !part) return *this;
    const auto sequence = mState.lock(), inner = part.mState.lock();
    // A single tween has a target, and can't contain others.
    const bool isSequence = !sequence->target;
    if (!isSequence || inner->inSequence || inner->Contains(*sequence)) {
        Debug::LogError("A tween can only be in one sequence, and a sequence can't contain itself");
        return *this;
    }
    inner->inSequence = true;
    inner->at = TweenSeconds(at);
    sequence->parts.push_back(inner);
    return *this;
}

const Tween& Tween::SetEase(Ease ease) const {
    if (const auto state = mState.lock()) state->ease = ease;
    return *this;
}

const Tween& Tween::SetDelay(float seconds) const {
    if (const auto state = mState.lock()) state->delay = TweenSeconds(seconds);
    return *this;
}

const Tween& Tween::SetObject(SceneObject& object) const {
    if (const auto state = mState.lock()) state->object = &object;
    return *this;
}

const Tween& Tween::SetAutoKill(bool kill) const {
    if (const auto state = mState.lock()) state->autoKill = kill;
    return *this;
}

const Tween& Tween::OnComplete(OwnedDelegate<void()> callback) const {
    if (const auto state = mState.lock()) state->onComplete = std::move(callback);
    return *this;
}

const Tween& Tween::OnKill(OwnedDelegate<void()> callback) const {
    if (const auto state = mState.lock()) state->onKill = std::move(callback);
    return *this;
}

void Tween::Play() const {
    if (const auto state = mState.lock()) state->playing = true;
}

void Tween::Pause() const {
    if (const auto state = mState.lock()) state->playing = false;
}

void Tween::Rewind() const {
    Pause();
    if (const auto state = mState.lock()) state->Rewind();
}

void Tween::Restart() const {
    Rewind();
    Play();
}

void Tween::Kill() const {
    if (const auto state = mState.lock()) state->Kill();
}

bool Tween::IsPlaying() const {
    const auto state = mState.lock();
    return *this && state->playing && !state->complete;
}

Tween::operator bool() const {
    const auto state = mState.lock();
    return state && !state->killed && !state->Orphaned();
}

void Tween::KillAll(const SceneObject& object, bool withChildren) {
    if (!Runtime::Has<RunningTweens>()) return;
    const auto& all = Runtime::State<RunningTweens>().all;
    for (size_t i = 0, count = all.size(); i < count; ++i) all[i]->KillOf(object, withChildren);
}

}  // namespace Quillory
