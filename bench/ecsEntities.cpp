/*
 * Measures what the entity framework costs compared to plain C++ on the same data. `BenchConfig`
 * registers the component and system types from which `World` is built, and `Process` is the one
 * piece of arithmetic that the systems and the plain loops share. `FixedStep` times the systems
 * against loops over pointers collected beforehand, and `MakeAndDestroy` times two ways of
 * creating entities against bare heap allocation. Results are ratios between the fastest runs, so
 * they depend less on the speed of the machine than durations would.
 */
#include <benchmark/benchmark.h>

#include <chrono>

#include "ecs/framework/CommonSystem.h"
#include "ecs/framework/IdComponent.h"
#include "ecs/framework/Module.h"

namespace Quillory {

namespace {

// Has to be at least `kSystems + 7`, because each system also uses the component 7 places after
// its own: the tenth system needs components 10 and 17.
constexpr int kComponents = 24;
constexpr int kSystems = 10;

/// A component of about the same size as those in a battle.
template <int Index>
class BenchComponent final : public IComponent {
public:
    float values[16] = {};
};

}  // namespace

// The index has to equal the component's position in `BenchConfig::components`. `IdComponent`
// takes position 0 there, so `BenchComponent<1>` is at position 1.
template <int Index>
struct ComponentIndex<BenchComponent<Index>> : std::integral_constant<int, Index> {};

namespace {

class BenchEntity final : public Entity {};

// Reads `values[1]` but writes `values[0]`, so the order of the systems doesn't affect the result.
// For example, system 1 writes to component 8, which system 8 reads.
template <class From, class To>
void Process(From& from, To& to) {
    to.values[0] += from.values[1] * 0.5f;
}

template <int Index>
class BenchSystem final : public CommonSystem<BenchEntity>, public IFixedExecuteSystem {
public:
    // An entity has to have both components, because `FixedExecute` dereferences both pointers
    // without checking them.
    BenchSystem() : CommonSystem(Matcher::AllOf<BenchComponent<Index>, BenchComponent<Index + 7>>()) {}
    void FixedExecute() override {
        for (BenchEntity& entity : GetEntities()) {
            Process(*entity.GetComponent<BenchComponent<Index>>(), *entity.GetComponent<BenchComponent<Index + 7>>());
        }
    }
};

struct BenchConfig : Config {
    BenchConfig() {
        name = "Bench";
        // Has to come first, so that the numbered components start at position 1.
        components.push_back({"Id", &FactoryOf<IComponent, IdComponent>});
        AddComponents(std::make_integer_sequence<int, kComponents>());
        AddSystems(std::make_integer_sequence<int, kSystems>());
        initComponentIndices = {0};
    }

    // The fold over the comma operator runs from left to right, which puts the components into the
    // list in the order of their indices. Each entry stores the address of the factory variable,
    // not its value, so callers dereference `make` before calling it.
    template <int... Index>
    void AddComponents(std::integer_sequence<int, Index...>) {
        ((FactoryOf<IComponent, BenchComponent<Index + 1>> = &MakeNew<IComponent, BenchComponent<Index + 1>>,
          components.push_back({"Part", &FactoryOf<IComponent, BenchComponent<Index + 1>>})),
         ...);
    }
    template <int... Index>
    void AddSystems(std::integer_sequence<int, Index...>) {
        ((FactoryOf<ISystem, BenchSystem<Index + 1>> = &MakeNew<ISystem, BenchSystem<Index + 1>>,
          systems.push_back({"Rule", &FactoryOf<ISystem, BenchSystem<Index + 1>>})),
         ...);
    }
};

using World = Module<BenchEntity, Context<BenchEntity>, BenchConfig>;

// Leaves out index 0, which belongs to `IdComponent`.
std::vector<int> AllComponents() {
    std::vector<int> indices;
    for (int index = 1; index <= kComponents; ++index) indices.push_back(index);
    return indices;
}

/// Records the duration of the fastest run, because other programs disturbed that run the least.
class FastestRun {
public:
    template <class Work>
    void Run(Work&& work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        mSeconds = std::min(mSeconds, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    double operator/(const FastestRun& other) const { return mSeconds / other.mSeconds; }

private:
    // Starts far above any real duration, so that the first run replaces it.
    double mSeconds = 1e9;
};

/// The data that a system processes, without the entities: each row is a pair of pointers to components.
template <int Index>
struct ComponentPairs {
    // The entities still own the components, so the rows are valid only as long as no entity loses
    // its components.
    std::vector<std::pair<BenchComponent<Index>*, BenchComponent<Index + 7>*>> rows;

    explicit ComponentPairs(World& world) {
        for (BenchEntity& entity : world.GetEntities()) {
            rows.emplace_back(entity.GetComponent<BenchComponent<Index>>(),
                              entity.GetComponent<BenchComponent<Index + 7>>());
        }
    }
    void Run() {
        for (auto& [from, to] : rows) Process(*from, *to);
    }
};

// Alternates between both variants in each round, so that a disturbance is likely to affect both.
// `Index` starts at 0 and the systems at 1, so the first rows pair components 1 and 8, like the
// first system.
template <int... Index>
double StepRatio(World& world, int rounds, std::integer_sequence<int, Index...>) {
    // Collected before the measurement, so the plain loops don't pay for looking up components.
    std::tuple<ComponentPairs<Index + 1>...> rows{ComponentPairs<Index + 1>(world)...};
    FastestRun systems, plain;
    for (int i = 0; i < rounds; ++i) {
        plain.Run([&] { (std::get<Index>(rows).Run(), ...); });
        systems.Run([&] { world.FixedExecuteSystems(); });
    }
    return systems / plain;
}

}  // namespace

/// Compares a fixed step of ten systems to loops over arrays of pointers to the same data. Target: at most 3 times as
/// long.
static void FixedStep(benchmark::State& state) {
    World world;
    for (int id = 0; id < state.range(0); ++id) world.CreateEntity(id).AddComponent(AllComponents());
    for (auto _ : state) {
        // Each iteration overwrites the counter, so the last one determines the reported value.
        state.counters["ratio"] = StepRatio(world, 200, std::make_integer_sequence<int, kSystems>());
    }
}
BENCHMARK(FixedStep)->Arg(1000)->Arg(10000)->Iterations(3)->Unit(benchmark::kMillisecond);

/// Compares creating and destroying 1,000 entities, each with 24 components, to `new` and `delete` for the same
/// components.
static void MakeAndDestroy(benchmark::State& state) {
    World world;
    const std::vector<int> components = AllComponents();
    const BenchConfig config;
    const auto createNormally = [&] {
        for (int id = 0; id < 1000; ++id) world.CreateEntity(id).AddComponent(components);
        for (BenchEntity& entity : world.GetEntities()) entity.Destroy();
    };
    const auto createFast = [&] {
        // Goes directly to the context and passes the ID along with the components, instead of
        // creating the entity with its ID first.
        for (int id = 0; id < 1000; ++id) world.context().CreateEntityNoComponent().AddComponentFast(components, id);
        for (BenchEntity& entity : world.context().GetEntities()) entity.DestroyFast();
    };
    const auto heap = [&] {
        // Goes out of scope at the end of the lambda, so the measured time includes deleting all
        // 24,000 components.
        std::vector<std::vector<std::unique_ptr<IComponent>>> all(1000);
        for (auto& entity : all) {
            for (const int index : components) entity.push_back((*config.components[index].make)());
        }
        benchmark::DoNotOptimize(all.data());
    };
    // This run is not measured, so that work needed only the first time doesn't count.
    createNormally();
    for (auto _ : state) {
        FastestRun plain, fast, fresh;
        for (int i = 0; i < 50; ++i) {
            fresh.Run(heap);
            plain.Run(createNormally);
            fast.Run(createFast);
        }
        state.counters["plain/heap"] = plain / fresh;
        state.counters["fast/heap"] = fast / fresh;
        state.counters["fast/plain"] = fast / plain;
    }
}
BENCHMARK(MakeAndDestroy)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
