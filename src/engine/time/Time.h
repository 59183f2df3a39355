#pragma once

#include <cstdint>

namespace Quillory {

/// The game's clock, in seconds. During a fixed step, `Now` and `DeltaTime` refer to the step, not to the frame.
class Time {
public:
    static float DeltaTime();
    static float UnscaledDeltaTime();
    /// Scaled time since the first frame.
    static double Now();
    static double UnscaledNow();
    static double FixedNow();
    static uint64_t FrameCount();
    static double RealtimeSinceStartup();

    static float TimeScale();
    static void SetTimeScale(float scale);
    static float FixedDeltaTime();
    static void SetFixedDeltaTime(float step);
    /// Maximum frame time; longer frames are clamped to it. If it equals `FixedDeltaTime`, a frame contains at most one
    /// fixed step.
    static float MaximumDeltaTime();
    static void SetMaximumDeltaTime(float length);
};

}  // namespace Quillory
