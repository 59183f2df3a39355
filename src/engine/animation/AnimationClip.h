#pragma once

#include <span>

#include "engine/content/AssetRef.h"

namespace Quillory {

/// The keys of one property of one object.
struct AnimationTrack {
    /// Its place among the numbers of a value: x, y, z, w, or red, green, blue, opacity.
    using Value = std::array<float, 4>;

    enum class Between { Linear, Step, Cubic };

    struct Key {
        float time = 0;
        Value value{};
        /// The slopes at which a cubic track arrives and leaves.
        Value in{}, out{};
    };

    /// Below the player's object; "." is that object.
    std::string path;
    /// "position", "rotation", "scale", "active", or a component's "Class.field", "Class.field.x", "Class.enabled".
    std::string property;
    /// How many numbers a value has. A rotation of three is Euler angles, one of four a quaternion.
    int width = 1;
    Between between = Between::Linear;
    /// At least one, in the order of their times.
    std::vector<Key> keys;

    /// The ends hold.
    Value At(float time) const;
};

/// A call that a clip or a timeline makes at a time.
struct AnimationEvent {
    float time = 0;
    std::string call;
    MethodArgument argument;

    /// `{"time": 0.2, "call": "OnFoot", "with": 3}`; throws `Error`.
    static AnimationEvent Read(const Json& json);
    Json Write() const;
};

/// Tracks and events over a length of time; shared by all its players, and never changed by them.
class AnimationClip {
public:
    static constexpr std::string_view kAssetKind = "animation";

    AnimationClip() = default;
    // Both throw `Error` with the reason.
    explicit AnimationClip(const AssetSource& source);
    AnimationClip(const Json& json, std::string title);

    /// Appends the events that a play passes from `from`, which counts, to `to`, which counts only at the end of a
    /// clip that does not loop. The times may lie outside the clip when it loops, and may run backwards. Each event
    /// comes at most once.
    void EventsBetween(double from, double to, bool loops, std::vector<const AnimationEvent*>& passed) const;

    std::string name;
    /// Seconds; that of the last key or event unless the file says another.
    float length = 0;
    bool loop = false;
    std::vector<AnimationTrack> tracks;
    /// In the order of their times.
    std::vector<AnimationEvent> events;
};

/// A stored clip: the path of its asset, or the clip itself written in place.
class ClipRef {
public:
    ClipRef() = default;
    ClipRef(std::shared_ptr<const AnimationClip> clip) : mAsset(std::move(clip)) {}

    /// Throws `Error`. A clip written in place is called `title` unless it has a name.
    static ClipRef Read(const Json& json, const std::string& title);
    Json Write() const;

    /// Loads it at the first call; none when it is missing.
    std::shared_ptr<const AnimationClip> Share() const { return mAsset.Share(); }

private:
    friend struct FieldValue<ClipRef>;

    AssetRef<AnimationClip> mAsset;
    std::shared_ptr<const Json> mText;
};

template <>
struct FieldValue<ClipRef> {
    static bool Read(const Json& json, ClipRef& value, FieldContext& context);
    static Json Write(const ClipRef& value, const FieldContext&) { return value.Write(); }
};

}  // namespace Quillory
