#pragma once

#include "engine/base/Delegate.h"
#include "engine/math/Vector.h"

namespace Quillory {

class SceneObject;
class Transform;
struct TweenState;

/// `Default` means `OutQuad` for a single tween. It means `Linear` for a sequence, and for tweens in a sequence that
/// has its own ease.
enum class Ease { Default, Linear, InOutQuad, OutQuad };

/// Returns the eased progress, from 0 to 1. `part` is the elapsed fraction of the duration.
float Eased(Ease ease, float part);

/// Handle to a tween, which gradually changes a value in scaled time. A tween starts automatically, and reads its start
/// value after the delay. It is killed after its end, or when its object or the owner of its getter or setter is
/// destroyed. Calls on an empty handle, or on a killed tween, do nothing.
class Tween {
public:
    template <class T>
    using Getter = OwnedDelegate<T()>;
    template <class T>
    using Setter = OwnedDelegate<void(T)>;

    Tween() = default;

    static Tween Float(Getter<float> get, Setter<float> set, float end, float duration);
    static Tween Float(float start, float end, float duration, Setter<float> set);
    /// Creates a tween for an integer. Values between the start and the end are rounded to whole numbers.
    static Tween Int(Getter<int32_t> get, Setter<int32_t> set, int32_t end, float duration);

    // These tweens belong to the transform's object. Rotation tweens take the shorter direction for each Euler angle.
    static Tween Move(Transform& transform, const Vector3& end, float duration);
    static Tween LocalMove(Transform& transform, const Vector3& end, float duration);
    static Tween Rotate(Transform& transform, const Vector3& degrees, float duration);
    static Tween LocalRotate(Transform& transform, const Vector3& degrees, float duration);
    static Tween Scale(Transform& transform, const Vector3& end, float duration);

    /// Creates a sequence: a tween that runs the tweens added by `Insert`, and ends when the last of them has ended.
    static Tween Sequence();
    /// Adds a tween to this sequence. `part` starts after `at` seconds, plus its own delay. A tween can only be in one
    /// sequence.
    const Tween& Insert(float at, const Tween& part) const;

    const Tween& SetEase(Ease ease) const;
    const Tween& SetDelay(float seconds) const;
    /// Sets the object that the tween belongs to. The tween is killed when the object is destroyed, and by `KillAll`.
    const Tween& SetObject(SceneObject& object) const;
    /// If `kill` is false, the tween isn't killed at its end, so that `Restart` can run it again.
    const Tween& SetAutoKill(bool kill) const;
    const Tween& OnComplete(OwnedDelegate<void()> callback) const;
    /// Sets a callback for when the tween is killed. By default, a tween is also killed when it ends; the callback of
    /// `OnComplete` is then called first.
    const Tween& OnKill(OwnedDelegate<void()> callback) const;

    void Play() const;
    void Pause() const;
    /// Restores the start value and pauses.
    void Rewind() const;
    /// Runs the tween again from its start value, after the same delay.
    void Restart() const;
    /// Stops at the current value, without calling `OnComplete`.
    void Kill() const;

    /// Returns whether the tween is running. This includes its delay.
    bool IsPlaying() const;
    /// False for an empty handle, and after the tween was killed.
    explicit operator bool() const;

    /// Kills the tweens that belong to the object, including tweens in sequences.
    static void KillAll(const SceneObject& object, bool withChildren = false);

private:
    explicit Tween(const std::shared_ptr<TweenState>& state);

    std::weak_ptr<TweenState> mState;
};

}  // namespace Quillory
