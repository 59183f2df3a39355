#pragma once

#include <algorithm>
#include <cstdint>

namespace Quillory {

/// When the states of a reckoned actor come, in milliseconds.
struct DrUpdateClock {
    int64_t mLastUpdateTime = 0;
    float mAvgTimeBetweenUpdate = 0;
    int64_t mElapsedTimeSinceUpdate = 0;
    /// How many milliseconds the blend into the last state takes.
    float mEndSmoothingTime = 0;

    /// Notes a new state. The stamps go back when a client with an earlier clock takes the actor over.
    void OnUpdate(int64_t timeStamp) {
        const double interval = mLastUpdateTime == 0 ? 0 : double(timeStamp) - double(mLastUpdateTime);
        mAvgTimeBetweenUpdate = mAvgTimeBetweenUpdate * 0.5f + float(std::max(interval, 0.0)) * 0.5f;
        mLastUpdateTime = timeStamp;
        mElapsedTimeSinceUpdate = 0;
    }
    float Elapsed() const { return static_cast<float>(mElapsedTimeSinceUpdate); }
};

}  // namespace Quillory
