#include <benchmark/benchmark.h>

#include "Timing.h"
#include "engine/base/Runtime.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/drawing/FrameBuilder.h"
#include "engine/scene/FrameLoop.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"

namespace Quillory {

namespace {

/// Number of rows in all scoreboards. Each row has four graphics.
constexpr int kRows = 500;
constexpr int kRowsInAPanel = 20;

constexpr const char* kPanel = R"({"rect": {"size": [600, 1000]}, "ColumnLayout": {"spacing": 4}})";
constexpr const char* kRow = R"({"rect": {"size": [600, 44]}, "Image": {},
    "RowLayout": {"padding": 4, "spacing": 8, "controlWidth": true, "controlHeight": true}, "children": [
        {"Image": {}, "LayoutElement": {"width": 36, "height": 36}},
        {"Text": {"text": "A player's name", "fontSize": 28}, "LayoutElement": {"flexibleWidth": 1}},
        {"Text": {"text": "12 / 7", "fontSize": 28}}]})";

}  // namespace

/// Measures a frame in which one label changes, and a frame in which all layouts and meshes are rebuilt. The canvas
/// shows 2,000 graphics in 25 scoreboards. Both frames include preparing the draw calls.
static void UIFrame(benchmark::State& state) {
    Canvas& canvas = SceneObject::Create("Canvas").AddComponent<Canvas>();
    const auto panel = ObjectTemplate::Parse(kPanel, "panel"), row = ObjectTemplate::Parse(kRow, "row");
    for (int i = 0; i < kRows; i += kRowsInAPanel) {
        Transform& rows = panel->Instantiate(&canvas.GetTransform()).GetTransform();
        for (int k = 0; k < kRowsInAPanel; ++k) row->Instantiate(&rows);
    }
    const std::vector<Graphic*> graphics = canvas.Object().GetComponentsInChildren<Graphic>();
    Label& label = *canvas.Object().GetComponentsInChildren<Label>().back();

    std::optional<FrameBuilder> builder(std::in_place);
    const auto runFrame = [&] {
        FrameLoop::RunFrame(0.03f);
        benchmark::DoNotOptimize(builder->Frame().draws.data());
    };
    const auto rebuildEverything = [&] {
        for (Graphic* graphic : graphics) graphic->SetAllDirty();
        runFrame();
    };
    int score = 0;
    const auto changeOneLabel = [&] {
        // Each new score has a different width, so that the labels next to it have to move.
        ++score;
        label.SetTextFormat("{0} / 7", score % 2 ? score % 10 : 100 + score % 100);
        runFrame();
    };

    for (auto _ : state) {
        const double all = SecondsOf(rebuildEverything, 10);
        state.counters["one label"] = SecondsOf(changeOneLabel, 50) / all;
        state.counters["no change"] = SecondsOf(runFrame, 50) / all;
    }
    builder.reset();
    FrameLoop::Shutdown();
    Runtime::Reset();
}
BENCHMARK(UIFrame)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
