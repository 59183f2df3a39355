#pragma once

#include "engine/animation/AnimatedProperty.h"

namespace Quillory {

/// Seconds: frame times that add up to a clip's length may fall short of it by their rounding.
constexpr double kClipSlack = 1e-6;

/// A clip whose tracks have found their places in a pose.
struct BoundClip {
    static constexpr uint32_t kNowhere = ~0u;

    /// None moves nothing.
    std::shared_ptr<const AnimationClip> clip;
    /// For each track.
    std::vector<uint32_t> slots;

    float Length() const { return clip ? clip->length : 0; }
};

/// Where all players mix their clips: `Add` clips, `EndLayer`, the same for further layers, then `Apply`. What the
/// weights leave over goes to the layers beneath, and at last to the value that a property had when it was bound.
/// Only binding allocates.
class Pose {
public:
    /// What becomes of a property that no clip moves any more.
    enum class Leftovers { Stay, GoBack };

    /// With a mask, only the tracks on or below one of its paths.
    BoundClip Bind(std::shared_ptr<const AnimationClip> clip, SceneObject& root,
                   std::span<const std::string> mask = {});

    /// `time` is seconds inside the clip.
    void Add(const BoundClip& bound, float time, float weight);
    void EndLayer(float weight = 1);
    /// Writes to the objects, which may call back into other code and, from there, into this pose.
    void Apply(Leftovers leftovers);
    /// Puts back all that it has moved.
    void Restore();

private:
    using Value = AnimatedProperty::Value;

    struct Slot {
        AnimatedProperty property;
        Value rest{}, mixed{}, sum{};
        /// Of `sum`.
        float weight = 0;
        /// A layer has moved it since the last `Apply`, and one had before that.
        bool moved = false, wasMoved = false;
    };

    static void AddTo(Value& sum, const Value& value, float weight, bool rotation);

    std::vector<Slot> mSlots;
};

/// The events that a player has passed, kept until its pose is written.
class EventQueue {
public:
    /// As `AnimationClip::EventsBetween`.
    void Collect(const std::shared_ptr<const AnimationClip>& clip, double from, double to, bool loops);
    /// To the components of the object, as long as it exists.
    void Send(Ref<SceneObject> receiver);
    /// Room for that clip's events, so that no frame has to make it.
    void Reserve(const AnimationClip& clip);

private:
    std::vector<const AnimationEvent*> mEvents;
    /// A receiver may make the player drop its clips.
    std::vector<std::shared_ptr<const AnimationClip>> mKept;
    bool mSending = false;
};

/// The time inside a clip of that length: wrapped when it loops, else held at the ends.
float TimeInClip(double time, float length, bool loops);

}  // namespace Quillory
