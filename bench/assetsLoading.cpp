#include <benchmark/benchmark.h>

#include <chrono>
#include <fcntl.h>
#include <random>
#include <unistd.h>

#include "assets/Assets.h"
#include "assets/Bundles.h"
#include "assets/bundle/TextAsset.h"
#include "assets/pools/AssetPoolManager.h"
#include "assets/testing/TestContent.h"
#include "engine/files/Folders.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

namespace {

constexpr int kBundles = 20;
constexpr int kAssetsPerBundle = 100;

/// One of the 20 components of the pooled object.
class BenchPart final : public Component {
public:
    Vector3 offset;
    float strength = 1;
    std::string name;

    FIELDS(BenchPart, offset, strength, name)

protected:
    void Update() override { strength += offset.x; }
};

REGISTER_COMPONENT(BenchPart)

/// Returns a template of five objects with four components each.
std::string PooledTemplate() {
    std::string parts, children;
    for (int i = 0; i < 4; ++i) {
        parts += (i ? ", " : "") + std::string(R"({"class": "BenchPart", "offset": [1, 2, 3], "name": "part"})");
    }
    for (int i = 0; i < 4; ++i) children += (i ? ", " : "") + (R"({"name": "Limb", "components": [)" + parts + "]}");
    return R"({"name": "Effect", "components": [)" + parts + R"(], "children": [)" + children + "]}";
}

/// Packed assets, and the same content as separate files. Deleted when the program ends.
struct Content {
    Content() {
        const std::string folder = "/tmp/quillory-bench-" + std::to_string(::getpid());
        Folders::SetApplicationData(folder);
        Folders::SetPersistentData(folder + "/data");
        TestContent content;
        std::mt19937 random(1);
        for (int b = 0; b < kBundles; ++b) {
            content.Bundle("assets/res/data/" + std::to_string(b) + ".vessand");
            for (int i = 0; i < kAssetsPerBundle; ++i) {
                paths.push_back("Data/Folder" + std::to_string(b) + "/Record" + std::to_string(i));
                const std::string text(200 + random() % 1800, 'x');
                content.Text(paths.back(), text);
                Files::CreateFolder(folder + "/loose/Data/Folder" + std::to_string(b));
                files.push_back(folder + "/loose/" + paths.back());
                std::ofstream(files.back()) << text;
            }
        }
        content.Bundle("effects.vessand").Add("GFX/Effect", "template", PooledTemplate());
        content.Write();
        std::shuffle(paths.begin(), paths.end(), random);
        Bundles::Init();
        Assets::Init();
    }
    ~Content() { Files::Delete(Folders::ApplicationData()); }

    std::vector<std::string> paths;
    std::vector<std::string> files;
};

Content& GetContent() {
    static Content content;
    return content;
}

template <class Work>
double Seconds(Work&& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Calls `work` many times, and returns the duration of the fastest call, because other programs disturbed that call
/// the least. `after` is called after each measurement.
template <class Work, class After>
double FastestSeconds(Work&& work, After&& after) {
    double best = 1e9;
    for (int round = 0; round < 30; ++round) {
        best = std::min(best, Seconds(work));
        after();
    }
    return best;
}

/// Reads every cache line, as a parser would.
size_t Touch(std::string_view bytes) {
    size_t sum = 0;
    for (size_t i = 0; i < bytes.size(); i += 64) sum += static_cast<unsigned char>(bytes[i]);
    return sum;
}

/// Reads a file with as little overhead as possible.
size_t ReadBare(const std::string& path, std::string& buffer) {
    const int file = ::open(path.c_str(), O_RDONLY);
    const ssize_t size = ::read(file, buffer.data(), buffer.size());
    ::close(file);
    return Touch({buffer.data(), static_cast<size_t>(std::max<ssize_t>(size, 0))});
}

}  // namespace

/// Compares loading 2,000 small assets from unopened bundles to reading them as separate files. Target: 5 times as
/// fast.
static void LoadManyAssets(benchmark::State& state) {
    const Content& content = GetContent();
    std::string buffer(4096, '\0');
    const auto loadAll = [&] {
        for (const std::string& path : content.paths) {
            benchmark::DoNotOptimize(Touch(Assets::Load<TextAsset>(path)->Bytes()));
        }
    };
    const auto readAll = [&] {
        for (const std::string& path : content.files) benchmark::DoNotOptimize(Touch(*Files::Read(path)));
    };
    const auto readAllBare = [&] {
        for (const std::string& path : content.files) benchmark::DoNotOptimize(ReadBare(path, buffer));
    };
    const auto unloadAll = [] {
        Assets::Unload();
        Bundles::Unload();
    };
    for (auto _ : state) {
        const double packed = FastestSeconds(loadAll, unloadAll);
        state.counters["files/bundles"] = FastestSeconds(readAll, [] {}) / packed;
        state.counters["bare_reads/bundles"] = FastestSeconds(readAllBare, [] {}) / packed;
        state.counters["us_per_asset"] = packed / content.paths.size() * 1e6;
    }
}
BENCHMARK(LoadManyAssets)->Iterations(1)->Unit(benchmark::kMillisecond);

/// Compares finding a loaded asset by path to a lookup in a hash map. Target: at most twice as long.
static void FindCachedAsset(benchmark::State& state) {
    const Content& content = GetContent();
    std::unordered_map<std::string, const void*> map;
    for (const std::string& path : content.paths) map[path] = Assets::Load<TextAsset>(path);

    const auto loadCached = [&] {
        for (const std::string& path : content.paths) benchmark::DoNotOptimize(Assets::Load<TextAsset>(path));
    };
    const auto findInMap = [&] {
        for (const std::string& path : content.paths) benchmark::DoNotOptimize(map.find(path)->second);
    };
    for (auto _ : state) {
        const double cached = FastestSeconds(loadCached, [] {});
        state.counters["cached/map"] = cached / FastestSeconds(findInMap, [] {});
        state.counters["ns_per_lookup"] = cached / content.paths.size() * 1e9;
    }
    Assets::Unload();
}
BENCHMARK(FindCachedAsset)->Iterations(1)->Unit(benchmark::kMillisecond);

/// Compares borrowing an object with 20 components from its pool to creating and destroying one. Target: a tenth of the
/// time.
static void BorrowPooledObject(benchmark::State& state) {
    GetContent();
    constexpr const char* kPath = "GFX/Effect";
    AssetPoolManager pools;
    pools.Reserve(AssetPool::GameObject, kPath, 50);
    const auto* original = Assets::Load<ObjectTemplate>(kPath);

    constexpr int kTimes = 200;
    const auto borrow = [&] {
        for (int i = 0; i < kTimes; ++i) {
            const PoolItem object = pools.Allocated(AssetPool::GameObject, kPath);
            pools.Deallocated(AssetPool::GameObject, kPath, object);
        }
    };
    const auto create = [&] {
        for (int i = 0; i < kTimes; ++i) original->Instantiate().DestroyImmediate();
    };
    const auto endFrame = [] { FrameLoop::RunFrame(0); };
    for (auto _ : state) {
        const double pooled = FastestSeconds(borrow, endFrame);
        state.counters["pooled/made"] = pooled / FastestSeconds(create, endFrame);
        state.counters["us_per_object"] = pooled / kTimes * 1e6;
    }
    pools.ReleaseMemory();
    Assets::Unload();
}
BENCHMARK(BorrowPooledObject)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
