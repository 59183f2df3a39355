#pragma once

#include "engine/timeline/TrackPlayer.h"

namespace Quillory {

/// One playback of a timeline by a director, from start to stop. If a callback stops it during `Evaluate`, the tracks
/// only end after `Evaluate`.
class TimelinePlayback {
public:
    TimelinePlayback(PlayableDirector& director, std::shared_ptr<const Timeline> timeline);

    double Duration() const { return mTimeline->Duration(); }

    void Evaluate(double from, double to);
    void Rebind() { mBound = false; }
    void Jump() { mJumped = true; }
    void Pause();
    void End();

private:
    void EndTracks();

    std::shared_ptr<const Timeline> mTimeline;
    std::vector<std::unique_ptr<TrackPlayer>> mTracks;
    bool mBound = false;
    bool mJumped = false;
    bool mEvaluating = false;
    bool mPaused = false;
    bool mEnded = false;
};

}  // namespace Quillory
