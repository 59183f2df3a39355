#include "core/profiling/WeightedTimedMovingAverage.h"

#include "engine/time/Time.h"

namespace Quillory {

WeightedTimedMovingAverage::WeightedTimedMovingAverage(float inDuration)
    : mTimeLastEntryMade(static_cast<float>(Time::FixedNow())), mDuration(inDuration) {}

void WeightedTimedMovingAverage::Update(float inValue) {
    Blend(inValue, TakeElapsed());
}

void WeightedTimedMovingAverage::UpdatePerSecond(float inValue) {
    if (const float elapsed = TakeElapsed(); elapsed > 0) Blend(inValue / elapsed, elapsed);
}

float WeightedTimedMovingAverage::TakeElapsed() {
    const auto now = static_cast<float>(Time::FixedNow());
    return now - std::exchange(mTimeLastEntryMade, now);
}

void WeightedTimedMovingAverage::Blend(float value, float elapsed) {
    const float weight = std::min(1.0f, elapsed / mDuration);
    mValue = weight * value + (1 - weight) * mValue;
}

}  // namespace Quillory
