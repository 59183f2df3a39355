#include "core/profiling/FloatRollingAverage.h"

namespace Quillory {

void FloatRollingAverage::Update(float value) {
    latest = value;
    const bool overwritesOldest = m_Entries.Count() == m_Entries.Capacity();
    if (overwritesOldest) SubtractOldest();
    max = std::max(max, value);
    min = std::min(min, value);
    m_Entries.Add(value);
    m_Sum += value;
    m_SqrSum += value * value;

    const auto count = static_cast<float>(m_Entries.Count());
    average = m_Sum / count;
    const float variance = (m_SqrSum - m_Sum * m_Sum / count) / count;
    stdDeviation = variance > 0 ? std::sqrt(variance) : 0;
}

void FloatRollingAverage::SubtractOldest() {
    const float oldest = m_Entries[0];
    if (oldest == min || oldest == max) {
        // Find the minimum and maximum of the remaining samples.
        max = std::numeric_limits<float>::lowest();
        min = std::numeric_limits<float>::max();
        for (int32_t i = 1; i < m_Entries.Count(); ++i) {
            max = std::max(max, m_Entries[i]);
            min = std::min(min, m_Entries[i]);
        }
    }
    m_Sum -= oldest;
    m_SqrSum -= oldest * oldest;
}

void FloatRollingAverage::Reset() {
    *this = FloatRollingAverage(m_Entries.Capacity());
}

}  // namespace Quillory
