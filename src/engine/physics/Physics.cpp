#include "engine/physics/Physics.h"

#include <cassert>

#include "engine/base/Debug.h"
#include "engine/base/Thread.h"
#include "engine/physics/PhysicsWorld.h"

namespace Quillory {

namespace {

/// Keeps the nearest entries that fit, sorted; of equally near ones the first stays ahead.
template <class Entry>
class Nearest {
public:
    explicit Nearest(std::span<Entry> entries) : mEntries(entries) {}

    int Count() const { return static_cast<int>(mCount); }

    /// Gives the distance beyond which nothing more can enter.
    float Add(const Entry& entry, float reach) {
        size_t place = mCount;
        while (place > 0 && mEntries[place - 1].distance > entry.distance) --place;
        if (place == mEntries.size()) return reach;
        mCount = std::min(mCount + 1, mEntries.size());
        std::move_backward(mEntries.begin() + place, mEntries.begin() + mCount - 1, mEntries.begin() + mCount);
        mEntries[place] = entry;
        return mCount == mEntries.size() ? mEntries.back().distance : reach;
    }

private:
    std::span<Entry> mEntries;
    size_t mCount = 0;
};

struct Touched {
    Collider* collider;
    float distance;
};

enum class Inside { Hits, Ignored };

PhysicsWorld& CurrentWorld() {
    assert(OnMainThread());
    PhysicsWorld& world = PhysicsWorld::Get();
    world.CatchUp();
    return world;
}

bool Answers(const ColliderBody& collider, const PhysicsWorld& world, const QueryFilter& filter) {
    if (collider.Owner().IsTrigger() && !world.triggersAnswer) return false;
    return !filter.ignore || !collider.Owner().GetTransform().IsChildOf(filter.ignore->GetTransform());
}

Probe Between(const Vector3& from, const Vector3& to, float radius) {
    return {ToBullet((from + to) / 2), ToBullet((to - from) / 2), std::max(radius, 0.0f)};
}

int Cast(const Probe& probe, const Vector3& direction, std::span<RaycastHit> hits, float length,
         const QueryFilter& filter, Inside inside = Inside::Hits) {
    const btVector3 way = ToBullet(direction.Normalized());
    if (hits.empty() || way.isZero() || !(length > 0)) return 0;
    PhysicsWorld& world = CurrentWorld();
    Nearest nearest(hits);
    float reach = length;
    world.Walk(probe, way, reach, filter.layers, [&](ColliderBody& collider) {
        if (!Answers(collider, world, filter)) return;
        const auto contact = probe.Sweep(way, reach, collider, world.backFacesAnswer);
        if (!contact || (contact->inside && inside == Inside::Ignored)) return;
        reach = nearest.Add({FromBullet(contact->point), FromBullet(contact->normal), contact->distance,
                             &collider.Owner()}, reach);
    });
    return nearest.Count();
}

int Overlap(const Probe& probe, std::span<Ref<Collider>> found, const QueryFilter& filter) {
    PhysicsWorld& world = CurrentWorld();
    std::vector<Touched> touched(found.size());
    Nearest nearest{std::span(touched)};
    const float reach = 0;
    world.Walk(probe, {0, 0, 0}, reach, filter.layers, [&](ColliderBody& collider) {
        if (!Answers(collider, world, filter)) return;
        if (const auto distance = probe.Touch(collider)) nearest.Add({&collider.Owner(), *distance}, reach);
    });
    for (int i = 0; i < nearest.Count(); ++i) found[i] = touched[i].collider;
    return nearest.Count();
}

struct DoneJob final : Job {
    bool Done() const override { return true; }
    void Wait() override {}
};

}  // namespace

SceneObject* RaycastHit::Object() const {
    return collider ? &collider->Object() : nullptr;
}

bool Physics::Raycast(const Vector3& origin, const Vector3& direction, float length, const QueryFilter& filter,
                      RaycastHit* hit) {
    RaycastHit any;
    return RaycastNonAlloc(origin, direction, {hit ? hit : &any, 1}, length, filter) > 0;
}

int Physics::RaycastNonAlloc(const Vector3& origin, const Vector3& direction, std::span<RaycastHit> hits, float length,
                             const QueryFilter& filter) {
    return Cast({ToBullet(origin)}, direction, hits, length, filter);
}

int Physics::SphereCastNonAlloc(const Vector3& origin, float radius, const Vector3& direction,
                                std::span<RaycastHit> hits, float length, const QueryFilter& filter) {
    return Cast(Between(origin, origin, radius), direction, hits, length, filter);
}

int Physics::CapsuleCastNonAlloc(const Vector3& from, const Vector3& to, float radius, const Vector3& direction,
                                 std::span<RaycastHit> hits, float length, const QueryFilter& filter) {
    return Cast(Between(from, to, radius), direction, hits, length, filter);
}

int Physics::OverlapSphereNonAlloc(const Vector3& centre, float radius, std::span<Ref<Collider>> found,
                                   const QueryFilter& filter) {
    return Overlap(Between(centre, centre, radius), found, filter);
}

int Physics::OverlapCapsuleNonAlloc(const Vector3& from, const Vector3& to, float radius,
                                    std::span<Ref<Collider>> found, const QueryFilter& filter) {
    return Overlap(Between(from, to, radius), found, filter);
}

bool Physics::CheckCapsule(const Vector3& from, const Vector3& to, float radius, const QueryFilter& filter) {
    Ref<Collider> any;
    return OverlapCapsuleNonAlloc(from, to, radius, {&any, 1}, filter) > 0;
}

JobHandle Physics::CastBatch(std::span<const CastCommand> commands, std::span<RaycastHit> results,
                             const JobHandle& after) {
    // The library answers one thread only.
    if (after) after.Get()->Wait();
    for (size_t i = 0; i < std::min(commands.size(), results.size()); ++i) {
        const CastCommand& command = commands[i];
        results[i] = {};
        Cast(Between(command.origin, command.origin, command.radius), command.direction, results.subspan(i, 1),
             command.length, {command.layers}, Inside::Ignored);
    }
    return JobHandle(std::make_shared<DoneJob>());
}

void Physics::SetGravity(const Vector3& gravity) {
    if (!gravity.Finite()) return Debug::LogError("Gravity is not a number");
    PhysicsWorld::Get().gravity = gravity;
}

Vector3 Physics::Gravity() {
    return PhysicsWorld::Get().gravity;
}

void Physics::SetAutoSimulation(bool on) {
    PhysicsWorld::Get().autoSimulation = on;
}

bool Physics::AutoSimulation() {
    return PhysicsWorld::Get().autoSimulation;
}

void Physics::Simulate(float step) {
    PhysicsWorld::Get().Simulate(step);
}

void Physics::SetQueriesHitTriggers(bool hit) {
    PhysicsWorld::Get().triggersAnswer = hit;
}

void Physics::SetQueriesHitBackFaces(bool hit) {
    PhysicsWorld::Get().backFacesAnswer = hit;
}

}  // namespace Quillory
