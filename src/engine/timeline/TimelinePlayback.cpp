#include "engine/timeline/TimelinePlayback.h"

#include "engine/base/CallGuarded.h"

namespace Quillory {

TimelinePlayback::TimelinePlayback(PlayableDirector& director, std::shared_ptr<const Timeline> timeline)
    : mTimeline(std::move(timeline)) {
    for (const bool scripts : {false, true}) {
        for (const TimelineTrack& track : mTimeline->tracks) {
            if ((track.kind == TrackKind::Script) == scripts)
                mTracks.push_back(TrackPlayer::Make({director, *mTimeline, track}));
        }
    }
}

void TimelinePlayback::Evaluate(double from, double to) {
    const bool binds = !std::exchange(mBound, true), jumped = std::exchange(mJumped, false);
    mEvaluating = true;
    mPaused = false;
    for (const auto& track : mTracks) {
        CallGuarded(typeid(Timeline), "Evaluate", [&] {
            if (binds && !mEnded) track->Bind();
            if (jumped) track->Jump();
            if (!mEnded) track->Evaluate(from, to, mEnded);
        });
    }
    mEvaluating = false;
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
