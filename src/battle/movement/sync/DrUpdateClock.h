#pragma once

#include <algorithm>
#include <cstdint>

namespace Quillory {

/// Tracks the arrival times of an actor's states, in milliseconds.
struct DrUpdateClock {
    int64_t mLastUpdateTime = 0;
    float mAvgTimeBetweenUpdate = 0;
    int64_t mElapsedTimeSinceUpdate = 0;
    /// Duration of the smooth transition from the estimated pose to the one that was last received.
    float mEndSmoothingTime = 0;

    /// Records the arrival of a state. Timestamps may go back when another client takes control of the actor.
    void OnUpdate(int64_t timeStamp) {
        const double interval = mLastUpdateTime == 0 ? 0 : double(timeStamp) - double(mLastUpdateTime);
        mAvgTimeBetweenUpdate = mAvgTimeBetweenUpdate * 0.5f + float(std::max(interval, 0.0)) * 0.5f;
        mLastUpdateTime = timeStamp;
        mElapsedTimeSinceUpdate = 0;
    }
    float Elapsed() const { return static_cast<float>(mElapsedTimeSinceUpdate); }
};

}  // namespace Quillory
