#include <benchmark/benchmark.h>
#include <btBulletCollisionCommon.h>

#include <chrono>
#include <random>

#include "engine/base/Runtime.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

constexpr int kBoxes = 3000;
constexpr int kCasts = 1000;
constexpr float kLength = 200;
constexpr float kRadius = 0.1f;

struct Way {
    Vector3 from, to;
};

/// The same boxes for both, over 200 by 200 metres.
struct Town {
    std::vector<Vector3> places, sizes;
    std::vector<Way> ways;

    Town() {
        std::mt19937 random(3);
        const auto some = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
        for (int i = 0; i < kBoxes; ++i) {
            places.push_back({some(-100, 100), some(0, 10), some(-100, 100)});
            sizes.push_back({some(0.5f, 3), some(0.5f, 3), some(0.5f, 3)});
        }
        for (int i = 0; i < kCasts; ++i) {
            const Vector3 from{some(-100, 100), some(0, 10), some(-100, 100)};
            const Vector3 to{some(-100, 100), some(0, 10), some(-100, 100)};
            ways.push_back({from, from + (to - from).Normalized() * kLength});
        }
    }
};

/// The library as it comes, asked for the nearest hit.
class BareLibrary {
public:
    explicit BareLibrary(const Town& town) {
        for (size_t i = 0; i < town.places.size(); ++i) {
            const Vector3 &size = town.sizes[i], &place = town.places[i];
            mShapes.push_back(std::make_unique<btBoxShape>(btVector3(size.x, size.y, size.z) / 2));
            mObjects.push_back(std::make_unique<btCollisionObject>());
            mObjects.back()->setCollisionShape(mShapes.back().get());
            mObjects.back()->getWorldTransform().setOrigin({place.x, place.y, place.z});
            mWorld.addCollisionObject(mObjects.back().get());
        }
    }

    int Rays(const std::vector<Way>& ways) {
        int hits = 0;
        for (const Way& way : ways) {
            const btVector3 from(way.from.x, way.from.y, way.from.z), to(way.to.x, way.to.y, way.to.z);
            btCollisionWorld::ClosestRayResultCallback result(from, to);
            mWorld.rayTest(from, to, result);
            hits += result.hasHit();
        }
        return hits;
    }
    int Spheres(const std::vector<Way>& ways) {
        int hits = 0;
        const btSphereShape sphere(kRadius);
        for (const Way& way : ways) {
            const btVector3 from(way.from.x, way.from.y, way.from.z), to(way.to.x, way.to.y, way.to.z);
            btCollisionWorld::ClosestConvexResultCallback result(from, to);
            mWorld.convexSweepTest(&sphere, btTransform(btQuaternion::getIdentity(), from),
                                   btTransform(btQuaternion::getIdentity(), to), result);
            hits += result.hasHit();
        }
        return hits;
    }

private:
    btDefaultCollisionConfiguration mConfiguration;
    btCollisionDispatcher mDispatcher{&mConfiguration};
    btDbvtBroadphase mBroadphase;
    btCollisionWorld mWorld{&mDispatcher, &mBroadphase, &mConfiguration};
    std::vector<std::unique_ptr<btCollisionShape>> mShapes;
    std::vector<std::unique_ptr<btCollisionObject>> mObjects;
};

int OurCasts(const std::vector<Way>& ways, float radius) {
    int hits = 0;
    RaycastHit hit;
    for (const Way& way : ways) {
        hits += Physics::SphereCastNonAlloc(way.from, radius, way.to - way.from, {&hit, 1}, kLength, {});
    }
    return hits;
}

template <class Work>
double Time(Work&& work) {
    const auto start = std::chrono::steady_clock::now();
    benchmark::DoNotOptimize(work());
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Casts over 200 metres among 3,000 boxes, against the bare library.
void Casts(benchmark::State& state) {
    const bool rays = state.range(0) == 0;
    const Town town;
    BareLibrary bare(town);
    for (size_t i = 0; i < town.places.size(); ++i) {
        SceneObject& object = SceneObject::Create("box");
        object.GetTransform().SetPosition(town.places[i]);
        object.AddComponent<BoxCollider>().SetBox({}, town.sizes[i]);
    }
    double ours = 0, theirs = 0;
    for (auto _ : state) {
        ours += Time([&] { return OurCasts(town.ways, rays ? 0 : kRadius); });
        theirs += Time([&] { return rays ? bare.Rays(town.ways) : bare.Spheres(town.ways); });
    }
    state.counters["time_to_bare"] = ours / theirs;
    state.counters["casts/s"] = static_cast<double>(state.iterations()) * kCasts / ours;
    FrameLoop::Shutdown();
    Runtime::Reset();
}

}  // namespace

BENCHMARK(Casts)->ArgName("spheres")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace Quillory
