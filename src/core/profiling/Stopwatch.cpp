#include "core/profiling/Stopwatch.h"

#include "engine/base/Clock.h"

namespace Quillory {

namespace {

int64_t Now() {
    return std::llround(Clock::Current().Steady() * 1e9);
}

}  // namespace

void Stopwatch::Start() {
    if (std::exchange(mRunning, true)) return;
    mStart = Now();
}

void Stopwatch::Stop() {
    mElapsed = ElapsedTicks();
    mRunning = false;
}

int64_t Stopwatch::ElapsedTicks() const {
    return mRunning ? mElapsed + Now() - mStart : mElapsed;
}

}  // namespace Quillory
