#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/base/Ref.h"
#include "engine/tween/Tween.h"

namespace Quillory {

/// A running tween or sequence. Whoever calls it holds a share of it, since its callbacks may kill it.
struct TweenState {
    /// Doubles hold every float and every 32-bit number.
    using Value = std::array<double, 3>;

    /// What a tween reads and writes.
    struct Target {
        virtual ~Target() = default;
        virtual bool Alive() const = 0;
        virtual Value Read() const = 0;
        virtual void Write(const Value& value) const = 0;
    };

    /// Seconds of the frame; for tweens outside sequences.
    void Advance(float step);
    void Rewind();
    void Kill();
    void KillOf(const SceneObject& owner, bool withChildren);
    bool Holds(const TweenState& other) const;
    /// Its object or the owner of its getter or setter is gone.
    bool Orphaned() const;

    /// None for a sequence.
    std::unique_ptr<Target> target;
    std::vector<std::shared_ptr<TweenState>> parts;
    std::optional<Value> start;
    Value end{};
    /// The values are angles.
    bool turns = false;
    float duration = 0;
    float delay = 0;
    /// Where it starts in its sequence.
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
    /// Goes to a time that counts from the start of the delay.
    void Seek(double time, Ease usual);
    void Write(float progress);

    /// Counts the rewinds, so that a step notices one made by its own callback.
    uint32_t mRewinds = 0;
};

}  // namespace Quillory
