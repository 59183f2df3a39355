#pragma once

#include <memory>
#include <string_view>

#include "core/profiling/StopwatchProfiler.h"

namespace Quillory {

struct StopProfiler {
    void operator()(StopwatchProfiler* profiler) const { profiler->Stop(); }
};

/// Stops the profiler at the end of the scope; empty while profiling is off.
using ProfilerScope = std::unique_ptr<StopwatchProfiler, StopProfiler>;

/// The named profilers of the game. A scope is timed with
/// `const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.Raycast");`. Main thread only.
class ProfilerFactory {
public:
    /// The profiler of that name, always the same one; none while profiling is off.
    static StopwatchProfiler* GetProfiler(std::string_view name);
    /// Starts the profiler whose name is both texts together.
    [[nodiscard]] static ProfilerScope GetAndStartProfiler(std::string_view name, std::string_view args = {});
    /// Starts a profiler for a scope that runs all the time: `known` keeps it, which else is looked up by its name.
    [[nodiscard]] static ProfilerScope GetAndStartProfiler(std::string_view name, StopwatchProfiler*& known);

    static void Reset();
    /// Logs the profilers whose own time is above the threshold, in milliseconds, the shortest total first; on request
    /// also into "Log/ProfilerInfoLog.txt" in the persistent data folder.
    static void DumpProfilerInfo(float timeThresholdToLog, bool resetProfilers, bool bWriteToFile);

    static void SetDoNotProfile(bool off);
    static bool DoNotProfile();
};

}  // namespace Quillory
