#pragma once

#include <span>

#include "engine/content/AssetRef.h"

namespace Quillory {

/// Keyframes for one property of one object.
struct AnimationTrack {
    /// Up to four floats: x, y, z, w or red, green, blue, alpha.
    using Value = std::array<float, 4>;

    enum class Interpolation { Linear, Step, Cubic };

    struct Key {
        float time = 0;
        Value value{};
        /// Slopes just before and just after the key, for cubic interpolation.
        Value in{}, out{};
    };

    /// Path from the animated root to the object; "." is the root itself.
    std::string path;
    /// "position", "rotation", "scale" or "active"; for a component, "Class.enabled", "Class.field" or "Class.field.x".
    std::string property;
    /// Number of floats in a value. A rotation has 3 (Euler angles) or 4 (a quaternion).
    int width = 1;
    Interpolation interpolation = Interpolation::Linear;
    /// Never empty; sorted by time.
    std::vector<Key> keys;

    /// Returns the value at `time`. Before the first key and after the last one, the value is constant.
    Value At(float time) const;
};

/// A method call at a certain time in a clip or timeline.
struct AnimationEvent {
    float time = 0;
    std::string call;
    MethodArgument argument;

    /// Reads an event such as `{"time": 0.2, "call": "OnFoot", "with": 3}`. Throws `Error` if it is malformed.
    static AnimationEvent Read(const Json& json);
    Json Write() const;
};

/// Animation tracks and events. Immutable, so that any number of objects can share a clip.
class AnimationClip {
public:
    static constexpr std::string_view kAssetKind = "animation";

    AnimationClip() = default;
    // Both constructors throw `Error` if the clip is malformed.
    explicit AnimationClip(const AssetSource& source);
    AnimationClip(const Json& json, std::string title);

    /// Appends the events that playback passes on its way from `from` to `to`, each at most once. `to` is less than
    /// `from` when playing backwards. In a looping clip, both times may lie outside the clip. Events exactly at `to`
    /// are left for the next call, unless playback ends there.
    void EventsBetween(double from, double to, bool loops, std::vector<const AnimationEvent*>& passed) const;

    std::string name;
    /// Length in seconds. Defaults to the time of the last key or event.
    float length = 0;
    bool loop = false;
    std::vector<AnimationTrack> tracks;
    /// Sorted by time.
    std::vector<AnimationEvent> events;
};

/// A clip as stored in a file: either an asset path or an inline definition.
class ClipRef {
public:
    ClipRef() = default;
    ClipRef(std::shared_ptr<const AnimationClip> clip) : mAsset(std::move(clip)) {}

    /// Throws `Error` if the JSON is malformed. `title` is used as the name of an inline clip that has no name of its
    /// own.
    static ClipRef Read(const Json& json, const std::string& title);
    Json Write() const;

    /// Loads the clip on the first call. Returns null if it is missing.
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
