#pragma once

#include "engine/timeline/PlayableDirector.h"

namespace Quillory {

/// Plays one track during one playback of a timeline. Calls to its methods are never nested.
class TrackPlayer {
public:
    struct Context {
        PlayableDirector& director;
        const Timeline& timeline;
        const TimelineTrack& track;
    };

    static std::unique_ptr<TrackPlayer> Make(const Context& context);
    virtual ~TrackPlayer() = default;

    /// Finds the track's objects. Called before the first frame, and after a binding has changed.
    virtual void Bind() {}
    /// Called in every frame. `from` and `to` are the times at the start and end of the frame, in seconds. `ended`
    /// becomes true when a callback stops the playback; from then on, the track must not change anything.
    virtual void Evaluate(double from, double to, const bool& ended) = 0;
    /// Called before `Evaluate` if the time has jumped back because the timeline loops.
    virtual void Jump() {}
    /// Called when the director is paused.
    virtual void Pause() {}
    virtual void End() {}

protected:
    explicit TrackPlayer(const Context& context)
        : mDirector(context.director), mTimeline(context.timeline), mTrack(context.track) {}

    /// Returns whether the clip is playing at the given time. A clip isn't playing at its exact end, unless the
    /// timeline also ends there.
    bool IsPlayingAt(const TimelineClip& clip, double time) const;
    /// Returns the number of clips that start at or before the given time.
    size_t CountStarted(double time) const;
    /// Returns the progress of the blend from the previous clip, from 0 to 1.
    static float BlendOf(const TimelineClip& clip, double time);

    PlayableDirector& mDirector;
    const Timeline& mTimeline;
    const TimelineTrack& mTrack;
};

}  // namespace Quillory
