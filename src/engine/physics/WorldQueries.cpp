#include <cassert>

#include "engine/base/Thread.h"
#include "engine/physics/PhysicsWorld.h"

namespace Quillory {

namespace {

/// Keeps the nearest entries that fit into a buffer, sorted by distance. Entries at the same distance keep the order in
/// which they were added.
template <class Entry>
class Nearest {
public:
    explicit Nearest(std::span<Entry> entries) : mEntries(entries) {}

    int Count() const { return static_cast<int>(mCount); }

    /// Adds an entry. Returns the distance beyond which no further entry can be added. `reach` is the current limit,
    /// which still applies if the buffer isn't full.
    float Add(const Entry& entry, float reach) {
        size_t index = mCount;
        while (index > 0 && mEntries[index - 1].distance > entry.distance) --index;
        const bool isTooFar = index == mEntries.size();
        if (isTooFar) return reach;

        // Move the entries that are farther away back by one. If the buffer is full, this overwrites the last one.
        if (mCount < mEntries.size()) ++mCount;
        std::move_backward(mEntries.begin() + index, mEntries.begin() + mCount - 1, mEntries.begin() + mCount);
        mEntries[index] = entry;

        const bool isFull = mCount == mEntries.size();
        return isFull ? mEntries.back().distance : reach;
    }

private:
    std::span<Entry> mEntries;
    size_t mCount = 0;
};

bool PassesFilter(const ColliderBody& collider, const QueryFilter& filter) {
    return !filter.ignore || !collider.Owner().GetTransform().IsChildOf(filter.ignore->GetTransform());
}

}  // namespace

bool PhysicsWorld::BeginQuery(const Probe& probe, uint32_t layers) const {
    assert(OnMainThread());
    if (!IsInRange(probe.centre) || !IsInRange(probe.HalfSize())) return false;
    ColliderBody::ApplyAllChanges();
    return layers & mLayers;
}

// Sweeps the probe against each collider near its path.
int PhysicsWorld::Cast(const Probe& probe, const Vector3& direction, std::span<RaycastHit> hits, float length,
                       const QueryFilter& filter, StartInside startInside) {
    const btVector3 unitDirection = ToBullet(direction.Normalized());
    if (hits.empty() || unitDirection.isZero() || !(length > 0) || !BeginQuery(probe, filter.layers)) return 0;
    Nearest nearest(hits);
    // Once the buffer is full, only look for hits that are nearer than the last one.
    float reach = length;
    VisitColliders(probe, unitDirection, reach, filter.layers, [&](ColliderBody& collider) {
        if (!PassesFilter(collider, filter)) return;
        const auto contact = probe.Sweep(unitDirection, reach, collider);
        if (!contact) return;
        if (contact->inside && startInside == StartInside::Ignored) return;
        reach = nearest.Add(
            {FromBullet(contact->point), FromBullet(contact->normal), contact->distance, &collider.Owner()}, reach);
    });
    return nearest.Count();
}

// Measures how far each collider around the probe is from its axis, to find the nearest ones.
int PhysicsWorld::Overlap(const Probe& probe, std::span<Ref<Collider>> found, const QueryFilter& filter) {
    if (!BeginQuery(probe, filter.layers)) return 0;
    mTouched.resize(found.size());
    Nearest nearest{std::span(mTouched)};
    // The probe doesn't move.
    const float reach = 0;
    VisitColliders(probe, {0, 0, 0}, reach, filter.layers, [&](ColliderBody& collider) {
        if (!PassesFilter(collider, filter)) return;
        if (const auto distance = probe.DistanceIfTouching(collider))
            nearest.Add({&collider.Owner(), *distance}, reach);
    });
    for (int i = 0; i < nearest.Count(); ++i) found[i] = mTouched[i].collider;
    return nearest.Count();
}

// Compares all points of obstacles that are inside the sphere, and at most `band` above or below its centre. With a
// narrow band, a caller that looks for walls ignores obstacles that are low enough to step on.
std::optional<RaycastHit> PhysicsWorld::Deepest(const Probe& sphere, float band, const QueryFilter& filter) {
    if (!BeginQuery(sphere, filter.layers)) return std::nullopt;
    std::optional<RaycastHit> deepest;
    // The sphere doesn't move.
    const float reach = 0;
    VisitColliders(sphere, {0, 0, 0}, reach, filter.layers, [&](ColliderBody& collider) {
        if (!collider.IsObstacle() || !PassesFilter(collider, filter)) return;
        mContactPoints.clear();
        sphere.AddNearPoints(collider, /*maxDistance=*/0, /*maxDepth=*/0, mContactPoints);
        for (const Probe::Contact& contact : mContactPoints) {
            // Inside a collider, the distance is negative.
            const bool isDeeper = contact.distance < (deepest ? deepest->distance : 0);
            const bool isOutsideBand = std::abs(contact.point.y() - sphere.centre.y()) > band;
            if (!isDeeper || isOutsideBand) continue;
            deepest = {FromBullet(contact.point), FromBullet(contact.normal), contact.distance, &collider.Owner()};
        }
    });
    return deepest;
}

}  // namespace Quillory
