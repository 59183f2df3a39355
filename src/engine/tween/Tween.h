#pragma once

#include "engine/base/Delegate.h"
#include "engine/math/Vector.h"

namespace Quillory {

class SceneObject;
class Transform;
struct TweenState;

/// `Default` is out quadratic, but linear for a sequence and inside a sequence that has an ease.
enum class Ease { Default, Linear, InOutQuad, OutQuad };

/// The progress after a part of the time, both 0 to 1.
float Eased(Ease ease, float part);

/// A handle of a value on its way to another, in scaled time. A tween starts by itself, reads its start value after
/// the delay, and is killed after its end, with its object, or when a callback's owner is gone. On a handle whose tween
/// was killed, and on an empty one, every call does nothing.
class Tween {
public:
    template <class T>
    using Getter = OwnedDelegate<T()>;
    template <class T>
    using Setter = OwnedDelegate<void(T)>;

    Tween() = default;

    static Tween Float(Getter<float> get, Setter<float> set, float end, float duration);
    static Tween Float(float start, float end, float duration, Setter<float> set);
    /// Steps through the nearest whole numbers.
    static Tween Int(Getter<int32_t> get, Setter<int32_t> set, int32_t end, float duration);

    // These belong to the transform's object. Rotations take each Euler angle the short way round.
    static Tween Move(Transform& transform, const Vector3& end, float duration);
    static Tween LocalMove(Transform& transform, const Vector3& end, float duration);
    static Tween Rotate(Transform& transform, const Vector3& degrees, float duration);
    static Tween LocalRotate(Transform& transform, const Vector3& degrees, float duration);
    static Tween Scale(Transform& transform, const Vector3& end, float duration);

    /// A tween that runs those inserted into it, and lasts until the last of them ends.
    static Tween Sequence();
    /// The part starts `at` seconds into this sequence, plus its own delay. One that is in a sequence is refused.
    const Tween& Insert(float at, const Tween& part) const;

    const Tween& SetEase(Ease ease) const;
    const Tween& SetDelay(float seconds) const;
    /// The object with which it is killed, and under which `KillAll` finds it.
    const Tween& SetObject(SceneObject& object) const;
    /// Off: it stays after its end, for `Restart`.
    const Tween& SetAutoKill(bool kill) const;
    const Tween& OnComplete(OwnedDelegate<void()> callback) const;
    /// Also called after the end, following the completion.
    const Tween& OnKill(OwnedDelegate<void()> callback) const;

    void Play() const;
    void Pause() const;
    /// Puts the start value back and pauses.
    void Rewind() const;
    /// From the start value again, with the delay.
    void Restart() const;
    /// Stops it where it is, without completion.
    void Kill() const;

    /// True during the delay too.
    bool IsPlaying() const;
    /// False once it is killed.
    explicit operator bool() const;

    /// Those inside sequences too.
    static void KillAll(const SceneObject& object, bool withChildren = false);

private:
    explicit Tween(const std::shared_ptr<TweenState>& state);

    std::weak_ptr<TweenState> mState;
};

}  // namespace Quillory
