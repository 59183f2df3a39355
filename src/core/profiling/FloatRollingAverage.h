#pragma once

#include "core/collections/CircularList.h"

namespace Quillory {

/// Statistics over the last `windowSize` samples. `min` and `max` start at 0, so they can be 0 even if no sample is.
/// This is corrected when a sample that equals `min` or `max` leaves the window.
class FloatRollingAverage {
public:
    explicit FloatRollingAverage(int32_t windowSize) : m_Entries(windowSize) {}

    /// Adds a sample, which replaces the oldest one if the window is full.
    void Update(float value);
    void Reset();
    CircularList<float>& GetData() { return m_Entries; }

    float latest = 0;
    float max = 0;
    float min = 0;
    float average = 0;
    float stdDeviation = 0;

private:
    /// Removes the oldest sample from the sums, `min` and `max`. It stays in `m_Entries` until the next sample
    /// overwrites it.
    void SubtractOldest();

    float m_Sum = 0;
    float m_SqrSum = 0;
    CircularList<float> m_Entries;
};

}  // namespace Quillory
