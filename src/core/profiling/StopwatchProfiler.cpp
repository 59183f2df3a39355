#include "core/profiling/StopwatchProfiler.h"

#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

/// The running profilers, innermost last.
struct ProfilerStack {
    std::vector<StopwatchProfiler*> running;
};

std::vector<StopwatchProfiler*>& Running() {
    return Runtime::State<ProfilerStack>().running;
}

}  // namespace

void StopwatchProfiler::Start() {
    ++mCalls;
    if (nestingLevel++ > 0) return;
    Running().push_back(this);
    stopWatch.Start();
}

void StopwatchProfiler::Stop() {
    if (nestingLevel == 0 || --nestingLevel > 0) return;
    stopWatch.Stop();
    std::erase(Running(), this);
    const double run = ElapsedMilliseconds() - lastElapsedMilliseconds;
    if (!Running().empty()) Running().back()->childrenElapsedMilliseconds += run;
    lastElapsedMilliseconds = ElapsedMilliseconds();
    if (run > 3) ++mCallsGreaterThan3ms;
    maxSingleElapsedTime = std::max(maxSingleElapsedTime, run);
}

void StopwatchProfiler::ForceStop() {
    stopWatch.Stop();
    nestingLevel = 0;
    std::erase(Running(), this);
}

void StopwatchProfiler::Reset() {
    ForceStop();
    stopWatch.Reset();
    maxSingleElapsedTime = childrenElapsedMilliseconds = lastElapsedMilliseconds = 0;
    mCalls = mCallsGreaterThan3ms = 0;
}

}  // namespace Quillory
