#pragma once

#include "engine/base/Clock.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

/// One run of the game for one input: silent, on a clock of its own, and gone afterwards.
struct FuzzRun {
    FuzzRun() {
        Debug::SetConsole(false);
        Clock::Use(&clock);
    }
    ~FuzzRun() {
        Runtime::Reset();
        Clock::Use(nullptr);
    }

    FakeClock clock;
};

}  // namespace Quillory
