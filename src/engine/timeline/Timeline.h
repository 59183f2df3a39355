#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/content/EnumNames.h"
#include "engine/sound/AudioClip.h"

namespace Quillory {

enum class TrackKind { Animation, Activation, Control, Camera, Sound, Signal, Script };
ENUM_NAMES(TrackKind, "animation", "activation", "control", "camera", "sound", "signal", "script")

/// A stretch of a track. Which fields count depends on the track's kind.
struct TimelineClip {
    std::string name;
    /// Seconds. Without a length, a clip lasts as long as its animation or sound, or else to the timeline's end.
    float start = 0;
    std::optional<float> length;
    /// Animation and camera: seconds in which it takes over from the clip before it.
    float blend = 0;
    /// Control: what it switches on and plays. Camera: the virtual camera. A path, as that of a track.
    std::string object;
    ClipRef animation;
    AssetRef<AudioClip> sound;
    float volume = 1;
    /// Script: the name of a registered clip class.
    std::string script;

    FIELDS(TimelineClip, name, start, length, blend, object, animation, sound, volume, script)
};

struct TimelineTrack {
    std::string name;
    TrackKind kind = TrackKind::Animation;
    /// What it works on unless the director binds another: a path below the director's object, or else from a root of
    /// the scene. Without one, the director's object; for a camera track, the brain that is enabled.
    std::string object;
    /// In the order of their starts.
    std::vector<TimelineClip> clips;
    /// In the order of their times.
    std::vector<AnimationEvent> signals;
};

/// Named tracks of clips; shared by all its directors.
class Timeline {
public:
    static constexpr std::string_view kAssetKind = "timeline";

    /// Throws `Error` with the reason.
    explicit Timeline(const AssetSource& source);

    /// Both load the clips whose length they need.
    double Duration() const;
    double EndOf(const TimelineClip& clip) const;

    std::string name;
    std::vector<TimelineTrack> tracks;

private:
    /// What the file says, or what was found at the first call.
    mutable std::optional<double> mDuration;
};

}  // namespace Quillory
