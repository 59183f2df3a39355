#include <benchmark/benchmark.h>

#include <ctime>

#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {

namespace {

/// The sample's team match with bots, headless; the server's share of the time counts too.
class BotMatch final : public SampleBattleTest {
public:
    /// Seconds of the processor for so many of the game; 0 when nobody was killed.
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
            // No score may end it.
            for (auto& [camp, score] : Room().scores) kills += std::exchange(score, 0);
        }
        return kills > 0 ? static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC : 0;
    }
};

void BotsToGameTime(benchmark::State& state) {
    for (auto _ : state) {
        const double ten = BotMatch::Cost(10, 300) / 300, forty = BotMatch::Cost(40, 60) / 60;
        if (ten == 0 || forty == 0) return state.SkipWithError("the bots did not fight");
        state.counters["game time / processor time"] = 1 / ten;
        state.counters["40 bots / 10 bots"] = forty / ten;
    }
}

BENCHMARK(BotsToGameTime)->Iterations(1);

}  // namespace

}  // namespace Quillory
