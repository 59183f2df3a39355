#include "engine/timeline/TimelinePlay.h"

#include "engine/base/Guarded.h"

namespace Quillory {

TimelinePlay::TimelinePlay(PlayableDirector& director, std::shared_ptr<const Timeline> timeline)
    : mTimeline(std::move(timeline)) {
    for (const bool scripts : {false, true}) {
        for (const TimelineTrack& track : mTimeline->tracks) {
            if ((track.kind == TrackKind::Script) == scripts)
                mTracks.push_back(TrackPlayer::Make({director, *mTimeline, track}));
        }
    }
}

void TimelinePlay::Evaluate(double from, double to) {
    const bool binds = !std::exchange(mBound, true), jumped = std::exchange(mJumped, false);
    mEvaluating = true;
    mSilenced = false;
    for (const auto& track : mTracks) {
        Guarded(typeid(Timeline), "Evaluate", [&] {
            if (binds && !mEnded) track->Bind();
            if (jumped) track->Jump();
            if (!mEnded) track->Evaluate(from, to, mEnded);
        });
    }
    mEvaluating = false;
    if (mSilenced) Silence();
    if (mEnded) EndTracks();
}

void TimelinePlay::Silence() {
    mSilenced = true;
    if (mEvaluating) return;
    for (const auto& track : mTracks) track->Silence();
}

void TimelinePlay::End() {
    mEnded = true;
    if (!mEvaluating) EndTracks();
}

void TimelinePlay::EndTracks() {
    for (const auto& track : mTracks) track->End();
}

}  // namespace Quillory
