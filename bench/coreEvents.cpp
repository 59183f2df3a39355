/*
 * Measures two frequent operations of the core layer, sending an event and finding a manager, each
 * as a ratio to a plain standard library equivalent. Both benchmarks time all their variants
 * through `SecondsOfRounds`, so the same number of calls stands above and below each fraction. A
 * ratio of 1 means equal speed, and a smaller one means faster than the standard library.
 */
#include <benchmark/benchmark.h>

#include <typeindex>

#include "Timing.h"
#include "core/events/EventManager.h"
#include "core/events/MassEventManager.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/testing/Allocations.h"

namespace Quillory {

namespace {

constexpr int kHandlers = 16;
constexpr auto kEvent = Quillory_ECS_UI_DamageInfo;

struct Listener : Tracked {
    int64_t sum = 0;
    // Reads the parameter and keeps a result, so each delivery does a little real work.
    void OnEvent(const Event& evt) { sum += evt.evtParam->iParam; }
};

// Returns the duration of the fastest of 50 rounds, not of a single call. A round is 2,000 calls,
// so 1 ms means 0.5 µs per call. Callers only divide two such results, which cancels the number of
// calls.
template <class Work>
double SecondsOfRounds(Work&& work) {
    const auto round = [&] {
        for (int i = 0; i < 2000; ++i) work(i);
    };
    return SecondsOf(round, 50);
}

}  // namespace

/// Compares dispatching an event with 16 handlers, on each of the two event buses, to calling a fixed list of
/// `std::function`. Target: at most twice as long, without allocations.
static void Dispatch(benchmark::State& state) {
    // Gets its full size at once, because the handlers below keep pointers to the elements and
    // growing the vector would move them.
    std::vector<Listener> listeners(kHandlers);
    EventManager events;
    events.Init();
    auto& bus = MassEventManager::GetInstance();
    bus.InitObjectPool(100, 128);
    std::vector<std::function<void(const Event&)>> functions;

    // Each listener receives the event in all three ways.
    for (Listener& listener : listeners) {
        const auto handler = EventDelegate::Bind<&Listener::OnEvent>(&listener);
        events.AddListen(kEvent, handler);
        bus.Subscribe(kEvent, handler);
        functions.emplace_back([&listener](const Event& evt) { listener.OnEvent(evt); });
    }
    // The baseline also builds its parameter and event for each call, on the stack, so it isn't
    // just the cost of 16 calls.
    const auto callFunctions = [&](int i) {
        EvtParam param;
        param.iParam = i;
        const Event event = Event::Create(kEvent, &param);
        for (const auto& function : functions) function(event);
    };
    const auto dispatch = [&](int i) {
        EvtParam* param = EventManager::GetEventParam();
        param->iParam = i;
        events.Dispatch(kEvent, param);
    };
    const auto publish = [&](int i) {
        Event* event = bus.GetEvent(kEvent);
        event->evtParam->iParam = i;
        bus.Publish(kEvent, *event);
        // Gives the event back only after `Publish`, because the handlers read its parameter.
        bus.PushEvent(event);
    };

    for (auto _ : state) {
        const double plain = SecondsOfRounds(callFunctions);
        state.counters["global"] = SecondsOfRounds(dispatch) / plain;
        state.counters["mass"] = SecondsOfRounds(publish) / plain;
        // By now each bus has sent 50 times 2,000 events, so allocations from warming up aren't
        // counted. This covers one event on each bus.
        const size_t before = Allocations();
        dispatch(0);
        publish(0);
        state.counters["allocations"] = static_cast<double>(Allocations() - before);
    }
}
BENCHMARK(Dispatch)->Iterations(5)->Unit(benchmark::kMillisecond);

/// Compares finding the last of 25 managers by its class to a lookup in a hash map by type. Target: faster than the
/// map.
static void FindManager(benchmark::State& state) {
    struct Other final : IManager {
        bool Init() override { return true; }
        void Terminate() override {}
    };
    auto& container = SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>();
    for (int i = 0; i < 24; ++i) container.RegisterManager<Other>("global");
    // Registered after the 24 others, which makes it the last of the 25.
    container.RegisterManager<EventManager>("global");
    container.Init();
    // Holds a single entry, so the map's lookup has no other keys to compare with.
    const std::unordered_map<std::type_index, IManager*> byType = {
        {typeid(EventManager), Manager::Get<EventManager>()}};
    for (auto _ : state) {
        // `DoNotOptimize` keeps the compiler from dropping a lookup whose result is unused.
        const double map = SecondsOfRounds([&](int) { benchmark::DoNotOptimize(byType.at(typeid(EventManager))); });
        const double own = SecondsOfRounds([](int) { benchmark::DoNotOptimize(Manager::Get<EventManager>()); });
        state.counters["ratio_to_hash_map"] = own / map;
    }
    container.Object().DestroyImmediate();
}
BENCHMARK(FindManager)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
