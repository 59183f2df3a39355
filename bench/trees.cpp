#include <benchmark/benchmark.h>

#include "Timing.h"
#include "actions/tree/TreeOwner.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

namespace {

class CountingTask final : public ActionTask {
    void OnUpdate() override { ++mCount; }
    int mCount = 0;
};
REGISTER_NODE(CountingTask)

struct BareTask {
    virtual ~BareTask() = default;
    virtual void Update() = 0;
};

template <int Step>
struct BareCounter final : BareTask {
    void Update() override { count += Step; }
    int count = 0;
};

}  // namespace

/// Compares updating 1,000 behaviour trees, each with 20 running tasks, to making 20,000 virtual calls. Target: at most
/// 4 times as long.
static void TickTrees(benchmark::State& state) {
    std::string tasks = R"({"class": "CountingTask"})";
    for (int i = 1; i < 20; ++i) tasks += R"(, {"class": "CountingTask"})";
    const auto action = ObjectTemplate::Parse(R"({"name": "Action", "components": [{"class": "TreeOwner", "graph":
        {"root": {"class": "Parallel", "children": [)" +
                                                  tasks + "]}}}]}",
                                              "Action");
    std::vector<TreeOwner*> owners;
    for (int i = 0; i < 1000; ++i) owners.emplace_back(action->Instantiate().GetComponent<TreeOwner>())->StartTree();
    std::vector<std::unique_ptr<BareTask>> bare;
    for (int i = 0; i < 20'000; ++i) bare.push_back(std::make_unique<BareCounter<1>>());
    // Add an object of a second class. With only one class, the compiler could call its function directly.
    bare.back() = std::make_unique<BareCounter<2>>();

    for (auto _ : state) {
        const double own = SecondsOf([&] { std::ranges::for_each(owners, &TreeOwner::Tick); }, 200);
        const double plain = SecondsOf([&] { std::ranges::for_each(bare, &BareTask::Update); }, 200);
        state.counters["ratio_to_virtual_calls"] = own / plain;
    }
    for (TreeOwner* owner : owners) owner->Object().DestroyImmediate();
}
BENCHMARK(TickTrees)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
