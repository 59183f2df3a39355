#include <benchmark/benchmark.h>

#include <ctime>

#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {

namespace {

/// Plays the sample game's team match with bots, headless. The measured time includes the server.
class BotMatch final : public SampleBattleTest {
public:
    /// Plays the match for the given number of seconds, and returns the CPU time. Returns 0 if there were no kills,
    /// which means that something is broken.
    static double Cost(int bots, int seconds) {
        BotMatch match;
        match.server.options.bots = bots;
        match.server.options.battleSeconds = seconds + 60;
        const double cost = match.EnterBattle() ? match.Fight(seconds) : 0;
        match.TearDown();
        return cost;
    }

private:
    void TestBody() override {}

    double Fight(int seconds) {
        int kills = 0;
        const std::clock_t start = std::clock();
        for (int frame = 0; frame < seconds * 30; ++frame) {
            RunFrames(1);
            // Reset the scores, so that the match doesn't end.
            for (auto& [camp, score] : Room().scores) kills += std::exchange(score, 0);
        }
        return kills > 0 ? static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC : 0;
    }
};

void PlayWithBots(benchmark::State& state) {
    for (auto _ : state) {
        const double ten = BotMatch::Cost(10, 300) / 300, forty = BotMatch::Cost(40, 60) / 60;
        if (ten == 0 || forty == 0) return state.SkipWithError("the bots did not fight");
        state.counters["game time / processor time"] = 1 / ten;
        state.counters["40 bots / 10 bots"] = forty / ten;
    }
}

BENCHMARK(PlayWithBots)->Iterations(1);

}  // namespace

}  // namespace Quillory
