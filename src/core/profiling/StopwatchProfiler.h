#pragma once

#include <string>

#include "core/profiling/Stopwatch.h"

namespace Quillory {

/// Sums up the time of a named scope over all its runs. A start inside a run of its own counts, but takes no new time.
class StopwatchProfiler {
public:
    explicit StopwatchProfiler(std::string name) : stopName(std::move(name)) {}
    StopwatchProfiler(const StopwatchProfiler&) = delete;

    void Start();
    /// Ends the last start; does nothing while the profiler does not run.
    void Stop();
    /// Ends all open starts. Their time counts with the next run.
    void ForceStop();
    void Reset();

    const std::string& Name() const { return stopName; }
    double ElapsedMilliseconds() const { return stopWatch.ElapsedMilliseconds(); }
    /// The time of the scope itself, without what other profilers measured inside.
    double ElapsedMillisecondsSelf() const { return ElapsedMilliseconds() - childrenElapsedMilliseconds; }
    double MaxSingleFrameTimeInMs() const { return maxSingleElapsedTime; }
    int32_t NumberOfCalls() const { return mCalls; }
    int32_t NumberOfCallsGreaterThan3ms() const { return mCallsGreaterThan3ms; }

private:
    std::string stopName;
    Stopwatch stopWatch;
    int32_t nestingLevel = 0;
    double maxSingleElapsedTime = 0;
    double childrenElapsedMilliseconds = 0;
    double lastElapsedMilliseconds = 0;
    int32_t mCalls = 0;
    int32_t mCallsGreaterThan3ms = 0;
};

}  // namespace Quillory
