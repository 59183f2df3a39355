#pragma once

#include "engine/timeline/PlayableDirector.h"

namespace Quillory {

/// One track as it runs in one play. It is not called again from inside one of its own calls.
class TrackPlayer {
public:
    struct Setting {
        PlayableDirector& director;
        const Timeline& timeline;
        const TimelineTrack& track;
    };

    static std::unique_ptr<TrackPlayer> Make(const Setting& setting);
    virtual ~TrackPlayer() = default;

    /// Finds its objects: before the first frame, and after a binding has changed.
    virtual void Bind() {}
    /// The time has moved on, in seconds. What a callback of `Evaluate` ends, it leaves alone from there on.
    virtual void Evaluate(double from, double to, const bool& ended) = 0;
    /// The time has not moved evenly.
    virtual void Jump() {}
    /// The director has paused.
    virtual void Silence() {}
    virtual void End() {}

protected:
    explicit TrackPlayer(const Setting& setting)
        : mDirector(setting.director), mTimeline(setting.timeline), mTrack(setting.track) {}

    /// A clip that reaches the timeline's end covers that moment too.
    bool Covers(const TimelineClip& clip, double time) const;
    /// How many clips have begun.
    size_t Begun(double time) const;
    /// How far the clip has taken over from the one before it, 0 to 1.
    static float BlendOf(const TimelineClip& clip, double time);

    PlayableDirector& mDirector;
    const Timeline& mTimeline;
    const TimelineTrack& mTrack;
};

}  // namespace Quillory
