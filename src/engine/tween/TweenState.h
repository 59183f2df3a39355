#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/base/Ref.h"
#include "engine/tween/Tween.h"

namespace Quillory {

/// A running tween or sequence. Callers must hold a `shared_ptr` to it, because its callbacks may kill it.
struct TweenState {
    /// Doubles represent every float and every 32-bit integer exactly.
    using Value = std::array<double, 3>;

    /// Access to the value that a tween changes.
    struct Target {
        virtual ~Target() = default;
        virtual bool Alive() const = 0;
        virtual Value Read() const = 0;
        virtual void Write(const Value& value) const = 0;
    };

    /// Advances the tween by the duration of the frame. Don't call this for tweens in a sequence, which advances them
    /// itself.
    void Advance(float step);
    /// Returns to the start, and restores the value that the tween has changed. The tween can then run again.
    void Rewind();
    void Kill();
    void KillOf(const SceneObject& owner, bool withChildren);
    bool Contains(const TweenState& other) const;
    /// Returns whether the tween's object, or the owner of its getter or setter, was destroyed.
    bool Orphaned() const;

    /// The value that the tween changes; null for a sequence.
    std::unique_ptr<Target> target;
    std::vector<std::shared_ptr<TweenState>> parts;
    std::optional<Value> start;
    Value end{};
    /// Whether the values are angles.
    bool isAngle = false;
    float duration = 0;
    float delay = 0;
    /// For a tween in a sequence: start time within the sequence, in seconds.
    float at = 0;
    double elapsed = 0;
    Ease ease = Ease::Default;
    std::optional<Ref<SceneObject>> object;
    Delegate<void()> onComplete;
    Delegate<void()> onKill;
    bool autoKill = true;
    bool playing = true;
    bool complete = false;
    bool killed = false;
    bool inSequence = false;

private:
    double Length() const;
    /// Advances the tween to the given time, in seconds since its delay started. `defaultEase` is used instead of
    /// `Ease::Default`. Callbacks may kill or rewind the tween during the call.
    void Seek(double time, Ease defaultEase);
    /// Advances the parts of a sequence. `progress` is the elapsed fraction of its `length`.
    void SeekParts(double length, float progress, Ease defaultEase);
    /// Returns whether a callback has killed or rewound the tween since `mRewinds` had the given value.
    bool WasInterrupted(uint32_t oldRewinds) const { return killed || mRewinds != oldRewinds; }
    /// Sets the tween's value. `progress` is 0 for the start value, and 1 for the end value.
    void Write(float progress);

    /// Number of rewinds. Lets `Seek` detect that a callback has rewound the tween.
    uint32_t mRewinds = 0;
};

}  // namespace Quillory
