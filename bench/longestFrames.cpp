#include <benchmark/benchmark.h>

#include <cstdio>
#include <ctime>

#include "SampleBattle.h"
#include "core/lua/LuaManager.h"

namespace Quillory {

namespace {

/// Returns the processor time of the main thread in milliseconds, which other programs and threads barely influence.
double ThreadMilliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

struct MeasuredFrame {
    /// Time since the battle became visible.
    float seconds = 0;
    double milliseconds = 0;
};

/// Plays a battle for a minute, and measures each frame from the opening sequence on. Starts with empty shader caches,
/// like the first start of the game.
std::vector<MeasuredFrame> PlayMinute(const char* battle) {
    constexpr float kMeasuredSeconds = 60;
    const std::string shaderCache = "/tmp/quillory-bench-shaders-" + std::to_string(::getpid());
    Files::Delete(shaderCache);
    ::setenv("MESA_SHADER_CACHE_DIR", shaderCache.c_str(), 1);
    ::unsetenv("GALLIUM_NOOP");  // Other benchmarks set it, to draw nothing.
    SampleBattle game(battle, {160, 90});
    LuaManager& scripts = *Manager::Get<LuaManager>();

    std::vector<MeasuredFrame> frames;
    constexpr float kLength = SampleBattle::kFrameLength;
    for (float seconds = 0; seconds < kMeasuredSeconds && game.IsVisible(); seconds += kLength) {
        const auto isAt = [&](float time) { return std::abs(seconds - time) < kLength / 2; };
        if (isAt(20)) scripts.InvokeLuaFunction("Windows.Show", "BattleInfoWindow");
        if (isAt(21)) scripts.InvokeLuaFunction("Windows.Destroy", "BattleInfoWindow");

        game.BeforeFrame();
        const double start = ThreadMilliseconds();
        game.RunFrame();
        frames.push_back({seconds, ThreadMilliseconds() - start});
    }
    Files::Delete(shaderCache);
    return frames;
}

/// Prints the frames that take much longer than usual.
void FindLongestFrames(benchmark::State& state, const char* battle) {
    constexpr double kNoticeable = 8;
    for (auto _ : state) {
        std::vector<MeasuredFrame> frames = PlayMinute(battle);
        std::vector<MeasuredFrame> sorted = frames;
        std::ranges::sort(sorted, std::less(), &MeasuredFrame::milliseconds);
        const double usual = sorted[sorted.size() / 2].milliseconds;
        for (const MeasuredFrame& frame : frames) {
            const double longer = frame.milliseconds - usual;
            if (longer > kNoticeable) std::printf("%s, after %.2f s: %.0f ms longer\n", battle, frame.seconds, longer);
        }
        state.counters["ms_usual"] = usual;
        state.counters["ms_longest"] = sorted.back().milliseconds;
    }
}

/// The battles in the script table `Battles.list`.
constexpr const char* kBattles[] = {"tutorial", "fishing", "range", "mode1", "mode2",  "mode3",  "mode4",
                                    "mode5",    "mode7",   "mode8", "mode9", "mode10", "mode11", "monsters"};

[[maybe_unused]] const bool registered = [] {
    for (const char* battle : kBattles) {
        const std::string name = Format("FindLongestFrames/{0}", battle);
        benchmark::RegisterBenchmark(name.c_str(), &FindLongestFrames, battle)->Iterations(1);
    }
    return true;
}();

}  // namespace

}  // namespace Quillory
