/*
 * Compares the contacts of a motionless sphere with the colliders around it and keeps the one with
 * the lowest distance. Colliders that don't stand, or that belong to the ignored hierarchy, don't
 * take part.
 */
#include "engine/physics/SphereContact.h"

#include <cassert>

#include "engine/base/Thread.h"
#include "engine/physics/PhysicsWorld.h"

namespace Quillory {

namespace {

struct SphereContacts {
    std::vector<Probe::Contact> places;
};

}  // namespace

std::optional<RaycastHit> DeepestContact(const Vector3& centre, float radius, float band, const QueryFilter& filter) {
    assert(OnMainThread());
    const Probe sphere{ToBullet(centre), {0, 0, 0}, radius};
    if (!Measurable(sphere.centre) || !Measurable(sphere.HalfSize())) return std::nullopt;
    ColliderBody::CatchUpAll();
    auto& places = Runtime::State<SphereContacts>().places;
    std::optional<RaycastHit> deepest;
    const float reach = 0;
    PhysicsWorld::Get().Walk(sphere, {0, 0, 0}, reach, filter.layers, [&](ColliderBody& collider) {
        const bool ignored = filter.ignore && collider.Owner().GetTransform().IsChildOf(filter.ignore->GetTransform());
        if (!collider.Stands() || ignored) return;
        // The list is shared by all colliders of the walk. Without this, contacts of an earlier
        // collider would be credited to this one.
        places.clear();
        sphere.Near(collider, 0, 0, places);
        for (const Probe::Contact& place : places) {
            // The limit starts at 0, so a mere touch doesn't count. After -0.1, a contact at -0.3
            // replaces it, and -0.2 is then skipped.
            if (std::abs(place.point.y() - centre.y) > band || place.distance >= (deepest ? deepest->distance : 0))
                continue;
            deepest = {FromBullet(place.point), FromBullet(place.normal), place.distance, &collider.Owner()};
        }
    });
    return deepest;
}

}  // namespace Quillory
