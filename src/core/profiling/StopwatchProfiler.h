#pragma once

#include <string>

#include "core/profiling/Stopwatch.h"

namespace Quillory {

/// Adds up the time of all runs of a named scope. Nested starts count as calls, but their time is not added twice.
class StopwatchProfiler {
public:
    explicit StopwatchProfiler(std::string name) : stopName(std::move(name)) {}
    StopwatchProfiler(const StopwatchProfiler&) = delete;

    void Start();
    /// Ends the most recent `Start`. Does nothing if the profiler isn't running.
    void Stop();
    /// Stops the profiler, even after nested starts. The time of the interrupted run is added to the next one.
    void ForceStop();
    void Reset();

    const std::string& Name() const { return stopName; }
    double ElapsedMilliseconds() const { return stopWatch.ElapsedMilliseconds(); }
    /// Time spent in the scope itself, without the nested scopes of other profilers.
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
