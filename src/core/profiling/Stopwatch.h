#pragma once

#include <cstdint>

namespace Quillory {

/// Adds up the real time between `Start` and `Stop`, in nanoseconds.
class Stopwatch {
public:
    static constexpr int64_t FrequencyMilliseconds = 1'000'000;

    void Start();
    void Stop();
    /// Stops the watch and resets it to 0.
    void Reset() { *this = {}; }

    int64_t ElapsedTicks() const;
    double ElapsedMilliseconds() const { return static_cast<double>(ElapsedTicks()) / FrequencyMilliseconds; }
    float GetTicksDeltaAsMilliseconds(int64_t previousTicks) const {
        return static_cast<float>(static_cast<double>(ElapsedTicks() - previousTicks) / FrequencyMilliseconds);
    }

private:
    int64_t mElapsed = 0;
    int64_t mStart = 0;
    bool mRunning = false;
};

}  // namespace Quillory
