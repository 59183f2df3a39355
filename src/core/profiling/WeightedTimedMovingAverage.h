#pragma once

namespace Quillory {

/// An average in which a sample weighs the more, the longer ago the last one was; after `inDuration` seconds of fixed
/// steps it replaces the value.
class WeightedTimedMovingAverage {
public:
    explicit WeightedTimedMovingAverage(float inDuration);

    void Update(float inValue);
    /// Takes an amount and blends in its rate since the last sample.
    void UpdatePerSecond(float inValue);
    float GetValue() const { return mValue; }

private:
    /// The seconds since the last sample, which is now this one.
    float TakeElapsed();
    void Blend(float value, float elapsed);

    float mTimeLastEntryMade;
    float mValue = 0;
    float mDuration;
};

}  // namespace Quillory
