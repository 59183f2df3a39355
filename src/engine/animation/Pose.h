#pragma once

#include "engine/animation/AnimatedProperty.h"

namespace Quillory {

/// Tolerance in seconds at the end of a clip: rounded frame times may add up to slightly less than its length.
constexpr double kClipSlack = 1e-6;

/// A clip whose tracks are linked to the slots of a pose.
struct BoundClip {
    static constexpr uint32_t kNowhere = ~0u;

    /// If null, nothing is animated.
    std::shared_ptr<const AnimationClip> clip;
    /// Slot of each track; `kNowhere` if the track animates nothing.
    std::vector<uint32_t> slots;

    float Length() const { return clip ? clip->length : 0; }
};

/// Mixes clips and writes the result to the objects. For each layer, `Add` its clips and call `EndLayer`; after the
/// last layer, call `Apply`. If the weights of a layer add up to less than 1, the layers below show through, and
/// beneath them the values that the properties had when they were bound. Only `Bind` allocates memory.
class Pose {
public:
    /// What happens to a property that is no longer animated: it keeps its value, or returns to its original one.
    enum class Unanimated { Keep, Restore };

    /// With a mask, binds only the tracks of the objects at its paths and of everything below them.
    BoundClip Bind(std::shared_ptr<const AnimationClip> clip, SceneObject& root,
                   std::span<const std::string> mask = {});

    /// `time` is in seconds from the start of the clip.
    void Add(const BoundClip& bound, float time, float weight);
    void EndLayer(float weight = 1);
    /// Writes the mixed values to the objects. This may run callbacks, which may use this pose again.
    void Apply(Unanimated unanimated);
    /// Resets all animated properties to their original values.
    void Restore();

private:
    using Value = AnimatedProperty::Value;

    struct Slot {
        AnimatedProperty property;
        Value rest{}, mixed{}, sum{};
        /// Total weight of the values in `sum`.
        float weight = 0;
        /// Whether a layer animates the property in the current step, and whether one did in the previous step. A step
        /// ends with `Apply`.
        bool moved = false, wasMoved = false;
    };

    static void AddTo(Value& sum, const Value& value, float weight, bool rotation);

    std::vector<Slot> mSlots;
};

/// Queues the events that playback has passed, so that they can be sent after the pose has been written.
class EventQueue {
public:
    /// Adds the events that `AnimationClip::EventsBetween` finds.
    void Collect(const std::shared_ptr<const AnimationClip>& clip, double from, double to, bool loops);
    /// Calls the receiver's components. Stops if an event destroys the receiver.
    void Send(Ref<SceneObject> receiver);
    /// Allocates memory for the clip's events, so that playing it allocates none.
    void Reserve(const AnimationClip& clip);

private:
    std::vector<const AnimationEvent*> mEvents;
    /// Keeps the clips alive while their events are sent: a receiver may release them.
    std::vector<std::shared_ptr<const AnimationClip>> mKept;
    bool mSending = false;
};

/// Returns the position in a clip of this length: wrapped if it loops, otherwise clamped.
float TimeInClip(double time, float length, bool loops);

}  // namespace Quillory
