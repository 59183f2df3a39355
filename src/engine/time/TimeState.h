#pragma once

#include "engine/base/Runtime.h"

namespace Quillory {

/// Written by the frame loop and read through `Time`. During a fixed step, `Time` reports the time of the step; the
/// time of the frame is only available here.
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
