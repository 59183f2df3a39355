#pragma once

#include "engine/animation/AnimatedProperty.h"

namespace Quillory {

/// Tolerance in seconds at the end of a clip. Frame times are rounded, so their sum may fall slightly short of the
/// clip's length.
constexpr double kClipSlack = 1e-6;

/// A clip bound to the objects that it animates. Each track has a slot in a `Pose`.
struct BoundClip {
    static constexpr uint32_t kNoSlot = ~0u;

    /// Null if there is no clip. The `BoundClip` then animates nothing.
    std::shared_ptr<const AnimationClip> clip;
    /// Slot of each track; `kNoSlot` if the track animates nothing.
    std::vector<uint32_t> slots;

    float Length() const { return clip ? clip->length : 0; }
};

/// Blends clips and writes the result to the objects. For each layer, `Add` its clips and call `EndLayer`; after the
/// last layer, call `Apply`. If a layer's weights add up to less than 1, the rest comes from the layers below and,
/// beneath them, from the properties' original values. Only `Bind` allocates memory.
class Pose {
public:
    /// Whether a property that is no longer animated keeps its value or returns to its original one.
    enum class Unanimated { Keep, Restore };

    /// If `mask` isn't empty, only binds the tracks of objects at the paths in `mask`, and of their descendants.
    BoundClip Bind(std::shared_ptr<const AnimationClip> clip, SceneObject& root,
                   std::span<const std::string> mask = {});

    /// `time` is in seconds from the start of the clip.
    void Add(const BoundClip& bound, float time, float weight);
    /// Ends a layer: puts the average of the clips that were added since the last call on top of the layers below.
    /// `weight` is the opacity of the layer.
    void EndLayer(float weight = 1);
    /// Writes the blended values to the objects. This may run callbacks, which may use this pose again.
    void Apply(Unanimated unanimated);
    /// Resets all animated properties to their original values.
    void Restore();

private:
    using Value = AnimatedProperty::Value;

    struct Slot {
        AnimatedProperty property;
        /// The original value.
        Value rest{};
        /// The blend of all layers so far. Only valid if `moved` is set.
        Value mixed{};
        /// Sum of the values that the current layer's clips have added, multiplied by their weights.
        Value sum{};
        /// Total weight of the values in `sum`.
        float weight = 0;
        /// Whether the property is animated in the current step, and whether it was in the previous one. `Apply` ends a
        /// step.
        bool moved = false, wasMoved = false;
    };

    static void AddTo(Value& sum, const Value& value, float weight, bool rotation);

    std::vector<Slot> mSlots;
};

/// Queues the events that playback has passed, so that they can be sent after the pose has been written.
class EventQueue {
public:
    /// Adds the events returned by `AnimationClip::EventsBetween`.
    void Collect(const std::shared_ptr<const AnimationClip>& clip, double from, double to, bool loops);
    /// Sends the queued events to the receiver's components. Stops if an event destroys the receiver.
    void Send(Ref<SceneObject> receiver);
    /// Reserves memory for the clip's events, so that no memory is allocated during playback.
    void Reserve(const AnimationClip& clip);

private:
    std::vector<const AnimationEvent*> mEvents;
    /// Keeps the clips alive while their events are sent: a receiver may release them.
    std::vector<std::shared_ptr<const AnimationClip>> mKept;
    bool mSending = false;
};

/// Returns `time` wrapped to the clip's length if the clip loops, otherwise clamped.
float TimeInClip(double time, float length, bool loops);

}  // namespace Quillory
