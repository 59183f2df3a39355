#include <benchmark/benchmark.h>

#include <cstdlib>

#include "SampleBattle.h"
#include "Timing.h"
#include "engine/ui/Canvas.h"
#include "testserver/ServerOptions.h"

namespace Quillory {

namespace {

/// Runs the given number of frames, and returns how many seconds they took.
double Run(SampleBattle& fight, int frames) {
    double seconds = 0;
    for (int frame = 0; frame < frames; ++frame) {
        fight.BeforeFrame();
        seconds += SecondsOf(&SampleBattle::RunFrame);
    }
    return seconds;
}

/// Measures how much time the canvases add to a frame. Alternates between enabled and disabled canvases, so that both
/// are measured in the same fight.
void DrawHud(benchmark::State& state) {
    // Send each frame to a graphics device that draws nothing.
    ::setenv("GALLIUM_NOOP", "1", 1);
    SampleBattle fight("mode1", {1280, 720}, {.opening = false});
    // Wait until the HUD is visible.
    Run(fight, 100);
    std::vector<double> ratios;
    for (auto _ : state) {
        const double withCanvases = Run(fight, 10);

        // After each change, run two frames without measuring them, because the change itself causes additional work.
        std::vector<Ref<Canvas>> canvases;
        for (Canvas* root : Canvas::Roots()) canvases.emplace_back(root);
        for (const Ref<Canvas>& canvas : canvases) canvas->SetEnabled(false);
        Run(fight, 2);
        const double withoutCanvases = Run(fight, 10);

        for (const Ref<Canvas>& canvas : canvases) {
            if (canvas) canvas->SetEnabled(true);
        }
        Run(fight, 2);
        ratios.push_back((withCanvases - withoutCanvases) / withoutCanvases);
    }
    std::ranges::sort(ratios);
    state.counters["ratio"] = ratios[ratios.size() / 2];
}

BENCHMARK(DrawHud)->Iterations(40);

}  // namespace

}  // namespace Quillory
