#include "engine/timeline/TimelinePlayback.h"

#include "engine/base/CallGuarded.h"

namespace Quillory {

TimelinePlayback::TimelinePlayback(PlayableDirector& director, std::shared_ptr<const Timeline> timeline)
    : mTimeline(std::move(timeline)) {
    // Script tracks come last, as `TimelineBehaviour::PrepareFrame` promises.
    for (const bool scripts : {false, true}) {
        for (const TimelineTrack& track : mTimeline->tracks) {
            if ((track.kind == TrackKind::Script) == scripts)
                mTracks.push_back(TrackPlayer::Make({director, *mTimeline, track}));
        }
    }
}

void TimelinePlayback::Evaluate(double from, double to) {
    const bool mustBind = !mBound, hasJumped = mJumped;
    mBound = true;
    mJumped = false;
    mPaused = false;

    mEvaluating = true;
    for (const auto& track : mTracks) {
        // A callback of any track may pause or end the playback. `TrackPlayer::Evaluate` receives a reference to
        // `mEnded`, so that the track also notices an end that its own callbacks have caused.
        CallGuarded(typeid(Timeline), "Evaluate", [&] {
            if (mustBind && !mEnded) track->Bind();
            if (hasJumped) track->Jump();
            if (!mEnded) track->Evaluate(from, to, mEnded);
        });
    }
    mEvaluating = false;

    // Complete a pause or an end that was requested in the meantime.
    if (mPaused) Pause();
    if (mEnded) EndTracks();
}

void TimelinePlayback::Pause() {
    mPaused = true;
    if (mEvaluating) return;
    for (const auto& track : mTracks) track->Pause();
}

void TimelinePlayback::End() {
    mEnded = true;
    if (!mEvaluating) EndTracks();
}

void TimelinePlayback::EndTracks() {
    for (const auto& track : mTracks) track->End();
}

}  // namespace Quillory
