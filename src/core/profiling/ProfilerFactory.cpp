#include "core/profiling/ProfilerFactory.h"

#include "core/log/DataLog.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

struct Profilers {
    std::map<std::string, StopwatchProfiler, std::less<>> profilers;
    bool DoNotProfile = false;
};

std::string Describe(const StopwatchProfiler& profiler) {
    return Format(
        "Profiler {0} - Total: {1}ms | Self - {2:F2}ms | Number of calls - {3} | Max Single Call - {4:F2}ms"
        " | Number of SingleCallTime>3ms - {5}\n",
        profiler.Name(), profiler.ElapsedMilliseconds(), profiler.ElapsedMillisecondsSelf(), profiler.NumberOfCalls(),
        profiler.MaxSingleFrameTimeInMs(), profiler.NumberOfCallsGreaterThan3ms());
}

}  // namespace

StopwatchProfiler* ProfilerFactory::GetProfiler(std::string_view name) {
    auto& state = Runtime::State<Profilers>();
    if (state.DoNotProfile) return nullptr;
    auto found = state.profilers.find(name);
    if (found == state.profilers.end()) found = state.profilers.try_emplace(std::string(name), std::string(name)).first;
    return &found->second;
}

ProfilerScope ProfilerFactory::GetAndStartProfiler(std::string_view name, std::string_view args) {
    // Static, so that all calls reuse the string's memory.
    static std::string joined;
    auto* profiler = GetProfiler(args.empty() ? name : joined.assign(name).append(args));
    if (profiler) profiler->Start();
    return ProfilerScope(profiler);
}

ProfilerScope ProfilerFactory::GetAndStartProfiler(std::string_view name, StopwatchProfiler*& cached) {
    if (DoNotProfile()) return {};
    if (!cached) cached = GetProfiler(name);
    cached->Start();
    return ProfilerScope(cached);
}

void ProfilerFactory::Reset() {
    if (DoNotProfile()) return;
    for (auto& [name, profiler] : Runtime::State<Profilers>().profilers) profiler.Reset();
}

void ProfilerFactory::DumpProfilerInfo(float timeThresholdToLog, bool resetProfilers, bool bWriteToFile) {
    if (DoNotProfile()) return;
    std::vector<StopwatchProfiler*> sorted;
    for (auto& [name, profiler] : Runtime::State<Profilers>().profilers) {
        profiler.ForceStop();
        sorted.push_back(&profiler);
    }
    std::ranges::stable_sort(sorted, {}, &StopwatchProfiler::ElapsedMilliseconds);

    std::string report = "\n" + std::string(102, '-') + "\n";
    const auto write = [&](const std::string& line) {
        report += line;
        Debug::Log(line);
    };
    // The report is sorted by total time, but the threshold is for the own time, which excludes nested profilers. The
    // last line is the sum of all own times.
    double sumOfOwnTimes = 0;
    for (StopwatchProfiler* profiler : sorted) {
        const double ownTime = profiler->ElapsedMillisecondsSelf();
        // Negative if nested profilers measured more time than this one: they were started or stopped in a wrong order.
        if (ownTime < 0) Debug::LogWarning("found negative value, check profiler code " + profiler->Name());
        sumOfOwnTimes += ownTime;
        if (ownTime > timeThresholdToLog && profiler->NumberOfCalls() >= 1) write(Describe(*profiler));
        if (resetProfilers) profiler->Reset();
    }
    if (sumOfOwnTimes > timeThresholdToLog) {
        write(Format("Profiler Full stopwatch measured(ms): {0}", sumOfOwnTimes));
    }
    if (bWriteToFile) DataLog::Append("ProfilerInfoLog.txt", report);
}

void ProfilerFactory::SetDoNotProfile(bool off) {
    Runtime::State<Profilers>().DoNotProfile = off;
}

bool ProfilerFactory::DoNotProfile() {
    return Runtime::State<Profilers>().DoNotProfile;
}

}  // namespace Quillory
