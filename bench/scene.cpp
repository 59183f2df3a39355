#include <benchmark/benchmark.h>

#include "Timing.h"
#include "engine/base/Runtime.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

constexpr int kObjects = 10'000;
constexpr int kFrames = 300;
constexpr float kFrame = 0.001f;

/// The work of each object per frame. Kept small, so that the benchmark mainly measures the cost of the calls.
struct Spring {
    float place = 1, speed = 0;
    void Step() {
        speed -= place * kFrame;
        place += speed * kFrame;
    }
};

/// A template, because the benchmark needs several component classes. With only one, the compiler could replace the
/// virtual calls by direct ones.
template <int Kind>
class SpringComponent final : public Component {
protected:
    void Update() override { mSpring.Step(); }

private:
    Spring mSpring;
};

struct BareObject {
    virtual ~BareObject() = default;
    virtual void Update() = 0;
};

template <int Kind>
struct BareSpring final : BareObject {
    void Update() override { spring.Step(); }
    Spring spring;
};

}  // namespace

/// Compares a frame of 10,000 scene objects, each with a component that is updated, to a plain loop of 10,000 virtual
/// calls.
static void Frames(benchmark::State& state) {
    // Half of the objects are of one class, half of another.
    std::vector<std::unique_ptr<BareObject>> bare;
    const auto add = [&]<int Kind>(std::integral_constant<int, Kind>) {
        SceneObject::Create("object").AddComponent<SpringComponent<Kind>>();
        bare.push_back(std::make_unique<BareSpring<Kind>>());
    };
    for (int i = 0; i < kObjects; i += 2) {
        add(std::integral_constant<int, 0>());
        add(std::integral_constant<int, 1>());
    }

    const auto callAll = [&] {
        for (const auto& object : bare) object->Update();
    };
    for (auto _ : state) {
        const double loop = SecondsOf(callAll, kFrames);
        const double scene = SecondsOf([] { FrameLoop::RunFrame(kFrame); }, kFrames);
        state.counters["scene"] = scene / loop;
        state.counters["frames/s"] = 1 / scene;
    }
    FrameLoop::Shutdown();
    Runtime::Reset();
}
BENCHMARK(Frames)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
