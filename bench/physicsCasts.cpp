#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <benchmark/benchmark.h>

#include <numeric>
#include <random>

#include "Timing.h"
#include "engine/base/Runtime.h"
#include "engine/physics/Collider.h"
#include "engine/physics/ColliderShape.h"
#include "engine/physics/Physics.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

namespace {

constexpr int kBoxes = 3000;
constexpr size_t kCasts = 1000;

struct CastCase {
    float radius, length;
    size_t maxHits;
    bool oneMesh;
};

/// Random boxes in an area of 200 by 200 metres, and the start and end of each cast. The casts start outside the boxes.
/// Used to measure both the engine and the bare library.
struct CastScene {
    std::vector<Bounds> boxes;
    /// The corners of all triangles on the surfaces of the boxes.
    std::vector<Vector3> corners;
    std::vector<std::pair<Vector3, Vector3>> casts;

    explicit CastScene(const CastCase& setup) {
        std::mt19937 random(3);
        const auto between = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
        const auto randomPoint = [&] { return Vector3{between(-100, 100), between(0, 10), between(-100, 100)}; };

        // If the boxes are tested as one mesh, their own colliders are disabled.
        for (int i = 0; i < kBoxes; ++i) {
            boxes.push_back(Bounds::OfSize(randomPoint(), {between(0.5f, 3), between(0.5f, 3), between(0.5f, 3)}));
            auto& box = SceneObject::Create("box").AddComponent<BoxCollider>();
            box.GetTransform().SetPosition(boxes.back().center);
            box.SetBox({}, boxes.back().Size());
            box.SetEnabled(!setup.oneMesh);
            std::ranges::copy(box.Surface(), std::back_inserter(corners));
        }
        if (setup.oneMesh) {
            std::vector<uint32_t> indices(corners.size());
            std::iota(indices.begin(), indices.end(), 0);
            SceneObject::Create("town").AddComponent<MeshCollider>().SetMesh(corners, indices);
        }

        while (casts.size() < kCasts) {
            const Bounds start{randomPoint(), Vector3::One() * 0.2f};
            const auto touchesStart = [&](const Bounds& box) { return box.Intersects(start); };
            if (std::ranges::any_of(boxes, touchesStart)) continue;
            const Vector3 direction = (randomPoint() - start.center).Normalized();
            casts.emplace_back(start.center, start.center + direction * setup.length);
        }
    }
};

/// The physics library without our engine layer. Finds the nearest hit, or several hits if `CastCase::maxHits` is
/// greater than 1.
class BareLibrary {
public:
    BareLibrary(const CastScene& town, const CastCase& setup) : mCase(setup), mSphere(setup.radius) {
        if (setup.oneMesh) {
            for (size_t i = 0; i < town.corners.size(); i += 3) {
                mTriangles.addTriangle(ToBullet(town.corners[i]), ToBullet(town.corners[i + 1]),
                                       ToBullet(town.corners[i + 2]));
            }
            Add(std::make_unique<btBvhTriangleMeshShape>(&mTriangles, true), {});
            return;
        }
        for (const Bounds& box : town.boxes) Add(std::make_unique<btBoxShape>(ToBullet(box.extents)), box.center);
    }

    size_t Cast(const btVector3& from, const btVector3& to) {
        if (mCase.radius > 0) {
            Sweep result(from, to, mCase.maxHits > 1);
            const btQuaternion straight = btQuaternion::getIdentity();
            mWorld.convexSweepTest(&mSphere, btTransform(straight, from), btTransform(straight, to), result);
            return std::min(result.count, mCase.maxHits);
        }
        if (mCase.maxHits > 1) {
            btCollisionWorld::AllHitsRayResultCallback result(from, to);
            mWorld.rayTest(from, to, result);
            return std::min<size_t>(result.m_hitFractions.size(), mCase.maxHits);
        }
        btCollisionWorld::ClosestRayResultCallback result(from, to);
        result.m_flags = btTriangleRaycastCallback::kF_FilterBackfaces;
        mWorld.rayTest(from, to, result);
        return result.hasHit();
    }

private:
    struct Sweep final : btCollisionWorld::ClosestConvexResultCallback {
        Sweep(const btVector3& from, const btVector3& to, bool all) : ClosestConvexResultCallback(from, to), all(all) {}
        btScalar addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool inWorld) override {
            ++count;
            return all ? 1 : ClosestConvexResultCallback::addSingleResult(hit, inWorld);
        }

        const bool all;
        size_t count = 0;
    };

    void Add(std::unique_ptr<btCollisionShape> shape, const Vector3& position) {
        shape->setMargin(ColliderShape::kMargin);
        auto& object = *mObjects.emplace_back(std::make_unique<btCollisionObject>());
        object.setCollisionShape(mShapes.emplace_back(std::move(shape)).get());
        object.getWorldTransform().setOrigin(ToBullet(position));
        mWorld.addCollisionObject(&object);
    }

    const CastCase mCase;
    const btSphereShape mSphere;
    btTriangleMesh mTriangles;
    std::vector<std::unique_ptr<btCollisionShape>> mShapes;
    std::vector<std::unique_ptr<btCollisionObject>> mObjects;
    btDefaultCollisionConfiguration mConfiguration;
    btCollisionDispatcher mDispatcher{&mConfiguration};
    btDbvtBroadphase mBroadphase;
    btCollisionWorld mWorld{&mDispatcher, &mBroadphase, &mConfiguration};
};

/// Compares casts through our engine layer to casts in the bare physics library. The scene contains 3,000 boxes, either
/// as separate colliders or as one mesh.
void Casts(benchmark::State& state) {
    const CastCase setup{state.range(0) ? 0.1f : 0, static_cast<float>(state.range(1)),
                         static_cast<size_t>(state.range(2)), state.range(3) != 0};
    const CastScene town(setup);
    BareLibrary bare(town, setup);
    std::vector<RaycastHit> hits(setup.maxHits);
    double ourHits = 0, theirHits = 0;
    const auto castOurs = [&] {
        ourHits = 0;
        for (const auto& [from, to] : town.casts)
            ourHits += Physics::SphereCastNonAlloc(from, setup.radius, to - from, hits, setup.length, {});
    };
    const auto castTheirs = [&] {
        theirHits = 0;
        for (const auto& [from, to] : town.casts) theirHits += bare.Cast(ToBullet(from), ToBullet(to));
    };

    double ourTime = 0, theirTime = 0;
    for (auto _ : state) {
        ourTime += SecondsOf(castOurs, 5);
        theirTime += SecondsOf(castTheirs, 5);
    }
    state.counters["ratio_to_bare"] = ourTime / theirTime;
    state.counters["hits"] = ourHits;
    state.counters["bare_hits"] = theirHits;
    // Allow a small difference: the library stops searching for a contact slightly too early, so it also counts near
    // misses.
    if (std::abs(ourHits - theirHits) > 0.03 * theirHits + 2) state.SkipWithError("the numbers of hits differ");
    FrameLoop::Shutdown();
    Runtime::Reset();
}

}  // namespace

// "slots" is the maximum number of hits that a cast returns. The mesh is a single collider, which a cast can hit only
// once, so testing it with 1 slot is enough.
BENCHMARK(Casts)
    ->ArgNames({"spheres", "metres", "slots", "mesh"})
    ->ArgsProduct({{0, 1}, {200, 1}, {1, 10}, {0}})
    ->ArgsProduct({{0, 1}, {200, 1}, {1}, {1}})
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);

}  // namespace Quillory
