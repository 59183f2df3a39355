#pragma once

#include <memory>
#include <string_view>

#include "core/profiling/StopwatchProfiler.h"

namespace Quillory {

struct StopProfiler {
    void operator()(StopwatchProfiler* profiler) const { profiler->Stop(); }
};

/// Stops the profiler at the end of the scope. Null while profiling is off.
using ProfilerScope = std::unique_ptr<StopwatchProfiler, StopProfiler>;

/// The game's named profilers, for the main thread only. To measure a scope, write
/// `const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.Raycast");`.
class ProfilerFactory {
public:
    /// Returns the profiler with this name, which is created on first use. Null while profiling is off.
    static StopwatchProfiler* GetProfiler(std::string_view name);
    /// Starts the profiler whose name is `name` followed by `args`.
    [[nodiscard]] static ProfilerScope GetAndStartProfiler(std::string_view name, std::string_view args = {});
    /// Starts a profiler, and stores it in `cached`, so that it is looked up by name only once. Use this for scopes
    /// that run very often.
    [[nodiscard]] static ProfilerScope GetAndStartProfiler(std::string_view name, StopwatchProfiler*& cached);

    static void Reset();
    /// Logs the profilers whose own time exceeds the threshold in milliseconds, in ascending order of their total time.
    /// If `bWriteToFile` is true, also appends them to "Log/ProfilerInfoLog.txt" in the persistent data folder.
    static void DumpProfilerInfo(float timeThresholdToLog, bool resetProfilers, bool bWriteToFile);

    static void SetDoNotProfile(bool off);
    static bool DoNotProfile();
};

}  // namespace Quillory
