#pragma once

namespace Quillory {

/// A moving average that weights each sample by the time since the previous one. A sample that arrives `inDuration`
/// seconds or more after the previous one replaces the average. Uses the time of the fixed updates.
class WeightedTimedMovingAverage {
public:
    explicit WeightedTimedMovingAverage(float inDuration);

    void Update(float inValue);
    /// Divides the value by the seconds since the last sample, and adds the result to the average.
    void UpdatePerSecond(float inValue);
    float GetValue() const { return mValue; }

private:
    /// Returns the seconds since the last sample, and restarts the measurement.
    float TakeElapsed();
    void Blend(float value, float elapsed);

    float mTimeLastEntryMade;
    float mValue = 0;
    float mDuration;
};

}  // namespace Quillory
