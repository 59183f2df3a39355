#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/content/EnumNames.h"
#include "engine/sound/AudioClip.h"

namespace Quillory {

enum class TrackKind { Animation, Activation, Control, Camera, Sound, Signal, Script };
ENUM_NAMES(TrackKind, "animation", "activation", "control", "camera", "sound", "signal", "script")

/// A section of a track. The kind of track determines which fields are used.
struct TimelineClip {
    std::string name;
    /// Seconds since the start of the timeline.
    float start = 0;
    /// Length of the clip, in seconds. If not set, the clip is as long as its animation or sound or, without either,
    /// lasts until the end of the timeline.
    std::optional<float> length;
    /// For animation and camera tracks: duration of the blend from the previous clip, in seconds.
    float blend = 0;
    /// For control tracks: path of the object to activate and play. For camera tracks: path of the virtual camera. The
    /// path has the same form as `TimelineTrack::object`.
    std::string object;
    ClipRef animation;
    AssetRef<AudioClip> sound;
    float volume = 1;
    /// For script tracks: name of a registered clip class.
    std::string script;

    FIELDS(TimelineClip, name, start, length, blend, object, animation, sound, volume, script)
};

struct TimelineTrack {
    std::string name;
    TrackKind kind = TrackKind::Animation;
    /// Path of the object that the track controls. It starts at a child of the director's object, or at a root of the
    /// scene. If empty, the track controls the director's object or, for a camera track, the current `CameraBrain`. An
    /// object set by `PlayableDirector::SetBinding` takes precedence.
    std::string object;
    /// The track's clips, sorted by start time.
    std::vector<TimelineClip> clips;
    /// The track's signals, sorted by time. Only for signal tracks.
    std::vector<AnimationEvent> signals;
};

/// An asset with tracks of clips, shared by all directors that play it.
class Timeline {
public:
    static constexpr std::string_view kAssetKind = "timeline";

    /// Throws `Error` if the file is invalid.
    explicit Timeline(const AssetSource& source);

    /// Returns the duration in seconds. `Duration` and `EndOf` may load animations and sounds to find out how long they
    /// are.
    double Duration() const;
    double EndOf(const TimelineClip& clip) const;

    std::string name;
    std::vector<TimelineTrack> tracks;

private:
    /// Duration of the timeline. Either specified in the file, or calculated when `Duration` is first called.
    mutable std::optional<double> mDuration;
};

}  // namespace Quillory
