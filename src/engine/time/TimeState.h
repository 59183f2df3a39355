#pragma once

#include "engine/base/Runtime.h"

namespace Quillory {

/// State of the clock. Written by the frame loop and read through `Time`. During a fixed step, `Time` returns the time
/// of the step, and only this struct contains the time of the frame.
struct TimeState {
    uint64_t frame = 0;
    float delta = 0, unscaledDelta = 0;
    double now = 0, unscaledNow = 0, fixedNow = 0;
    bool inFixedStep = false;

    float scale = 1;
    float fixedStep = 0.02f;
    float maximumDelta = 1.0f / 3;

    static TimeState& Get() { return Runtime::State<TimeState>(); }
};

}  // namespace Quillory
