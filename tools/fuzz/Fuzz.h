#pragma once

#include "engine/base/Clock.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

/// Set-up for one input: turns off console output, and starts a fake clock. The destructor resets the game.
struct FuzzRun {
    FuzzRun() {
        Debug::SetConsoleOutput(false);
        Clock::Use(&clock);
    }
    ~FuzzRun() {
        Runtime::Reset();
        Clock::Use(nullptr);
    }

    FakeClock clock;
};

}  // namespace Quillory
