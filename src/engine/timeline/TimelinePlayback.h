#pragma once

#include "engine/timeline/TrackPlayer.h"

namespace Quillory {

/// One playback of a timeline by a director, from start to stop. If a callback stops it during `Evaluate`, the tracks
/// only end after `Evaluate`.
class TimelinePlayback {
public:
    TimelinePlayback(PlayableDirector& director, std::shared_ptr<const Timeline> timeline);

    double Duration() const { return mTimeline->Duration(); }

    /// Plays the tracks for one frame. `from` and `to` are the times at its start and end, in seconds.
    void Evaluate(double from, double to);
    /// Makes the next `Evaluate` search for the tracks' objects again. Call this when a binding has changed.
    void Rebind() { mBound = false; }
    /// Call this before `Evaluate` if the time has jumped back because the timeline loops.
    void Jump() { mJumped = true; }
    void Pause();
    void End();

private:
    void EndTracks();

    std::shared_ptr<const Timeline> mTimeline;
    std::vector<std::unique_ptr<TrackPlayer>> mTracks;
    bool mBound = false;
    bool mJumped = false;
    /// Whether the tracks are being evaluated. `Pause` and `End` then only set `mPaused` and `mEnded`, and `Evaluate`
    /// does the rest when all tracks have returned.
    bool mEvaluating = false;
    bool mPaused = false;
    bool mEnded = false;
};

}  // namespace Quillory
