#pragma once

#include <cstdint>

namespace Quillory {

/// The game's time, in seconds. Inside a fixed step "now" and "frame time" are those of the fixed step.
class Time {
public:
    static float DeltaTime();
    static float UnscaledDeltaTime();
    /// Since the first frame, scaled.
    static double Now();
    static double UnscaledNow();
    static double FixedNow();
    static uint64_t FrameCount();
    static double RealtimeSinceStartup();

    static float TimeScale();
    static void SetTimeScale(float scale);
    static float FixedDeltaTime();
    static void SetFixedDeltaTime(float step);
    /// Longer frames count as this long; with the same value as the fixed step a frame makes at most one.
    static float MaximumDeltaTime();
    static void SetMaximumDeltaTime(float length);
};

}  // namespace Quillory
