/*
 * Turns the public physics queries into calls to the one `PhysicsWorld`, and keeps the global
 * options in `PhysicsSettings`. Points, spheres and capsules all become a `Probe`, so the same
 * cast and overlap code serves them. Callers provide the storage for results, and the functions
 * that return a bool ask for a single result and test the count. Batches run at once in the
 * calling thread, and their job handle only reports completion.
 */
#include "engine/physics/Physics.h"

#include "engine/base/Debug.h"
#include "engine/physics/PhysicsWorld.h"

namespace Quillory {

namespace {

// A probe is stored as its middle and half of its segment. From (0, 0, 0) to (0, 2, 0), the middle
// is (0, 1, 0) and the half is (0, 1, 0). Equal ends give a zero half, which makes a sphere. A
// negative radius counts as zero.
Probe MakeProbe(const Vector3& from, const Vector3& to, float radius) {
    return {ToBullet((from + to) / 2), ToBullet((to - from) / 2), std::max(radius, 0.0f)};
}

// The work is finished before this job is created, so there is nothing to wait for.
struct DoneJob final : Job {
    bool Done() const override { return true; }
    void Wait() override {}
};

/// The job of the last batch. Reused for the next one if nothing refers to it any more.
struct LastBatch {
    // Null until the first batch.
    std::shared_ptr<DoneJob> job;
};

}  // namespace

SceneObject* RaycastHit::Object() const {
    return collider ? &collider->Object() : nullptr;
}

bool Physics::Raycast(const Vector3& origin, const Vector3& direction, float length, const QueryFilter& filter,
                      RaycastHit* hit) {
    // Takes the hit if the caller doesn't want it, because the query needs room for one result to
    // report anything.
    RaycastHit any;
    return RaycastNonAlloc(origin, direction, {hit ? hit : &any, 1}, length, filter) > 0;
}

bool Physics::Linecast(const Vector3& from, const Vector3& to, const QueryFilter& filter, RaycastHit* hit) {
    // The direction isn't normalised here, so the distance between the points is passed separately
    // as the length.
    return Raycast(from, to - from, Distance(from, to), filter, hit);
}

int Physics::RaycastNonAlloc(const Vector3& origin, const Vector3& direction, std::span<RaycastHit> hits, float length,
                             const QueryFilter& filter) {
    return PhysicsWorld::Get().Cast({ToBullet(origin)}, direction, hits, length, filter);
}

int Physics::SphereCastNonAlloc(const Vector3& origin, float radius, const Vector3& direction,
                                std::span<RaycastHit> hits, float length, const QueryFilter& filter) {
    return PhysicsWorld::Get().Cast(MakeProbe(origin, origin, radius), direction, hits, length, filter);
}

int Physics::CapsuleCastNonAlloc(const Vector3& from, const Vector3& to, float radius, const Vector3& direction,
                                 std::span<RaycastHit> hits, float length, const QueryFilter& filter) {
    return PhysicsWorld::Get().Cast(MakeProbe(from, to, radius), direction, hits, length, filter);
}

int Physics::OverlapSphereNonAlloc(const Vector3& centre, float radius, std::span<Ref<Collider>> found,
                                   const QueryFilter& filter) {
    return PhysicsWorld::Get().Overlap(MakeProbe(centre, centre, radius), found, filter);
}

int Physics::OverlapCapsuleNonAlloc(const Vector3& from, const Vector3& to, float radius,
                                    std::span<Ref<Collider>> found, const QueryFilter& filter) {
    return PhysicsWorld::Get().Overlap(MakeProbe(from, to, radius), found, filter);
}

bool Physics::CheckCapsule(const Vector3& from, const Vector3& to, float radius, const QueryFilter& filter) {
    // One slot is enough, since only the existence of an overlap matters.
    Ref<Collider> any;
    return OverlapCapsuleNonAlloc(from, to, radius, {&any, 1}, filter) > 0;
}

std::optional<RaycastHit> Physics::DeepestContact(const Vector3& centre, float radius, float band,
                                                  const QueryFilter& filter) {
    return PhysicsWorld::Get().Deepest(MakeProbe(centre, centre, radius), band, filter);
}

JobHandle Physics::CastBatch(std::span<const CastCommand> commands, std::span<RaycastHit> results) {
    // If the spans differ in size, the surplus commands aren't run and the surplus results keep
    // their old contents.
    for (size_t i = 0; i < std::min(commands.size(), results.size()); ++i) {
        const CastCommand& command = commands[i];
        // Clears what an earlier batch left, so that a command without a hit doesn't seem to have
        // one.
        results[i] = {};
        // The subspan has one element, so each command yields at most one hit, at its own index.
        PhysicsWorld::Get().Cast(MakeProbe(command.origin, command.origin, command.radius), command.direction,
                                 results.subspan(i, 1), command.length, {command.layers}, StartInside::Ignored);
    }
    // The results are ready. But like every job, this one only counts as completed from the next frame on. So each call
    // needs a new job, which remembers the current frame.
    auto& job = Runtime::State<LastBatch>().job;
    // A count of 1 means that only this state holds the job. With 2 or more, a handle still needs
    // the frame stored in it. With 0, there is no job yet, and one is created below.
    const bool canReuseJob = job.use_count() == 1;
    // Assigning a fresh job renews the remembered frame without another allocation.
    if (canReuseJob) {
        *job = DoneJob();
    } else {
        job = std::make_shared<DoneJob>();
    }
    return JobHandle(job);
}

void Physics::SetGravity(const Vector3& gravity) {
    // An infinite or NaN value is logged, and the previous gravity stays in force.
    if (!gravity.Finite()) return Debug::LogError("Gravity must be finite");
    PhysicsSettings::Get().gravity = gravity;
}

Vector3 Physics::Gravity() {
    return PhysicsSettings::Get().gravity;
}

void Physics::SetAutoSimulation(bool on) {
    PhysicsSettings::Get().autoSimulation = on;
}

bool Physics::AutoSimulation() {
    return PhysicsSettings::Get().autoSimulation;
}

void Physics::SetAutoSyncTransforms(bool on) {
    PhysicsSettings::Get().autoSyncTransforms = on;
}

}  // namespace Quillory
