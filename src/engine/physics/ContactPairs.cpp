#include "engine/physics/ContactPairs.h"

#include "engine/base/CallGuarded.h"
#include "engine/physics/ColliderBody.h"
#include "engine/physics/Rigidbody.h"

namespace Quillory {

namespace {

/// Returns the components on the collider's object, and on the object of its `Rigidbody`.
std::vector<Component*> ComponentsOf(const Collider& collider) {
    std::vector<Component*> components = collider.Object().GetComponents<Component>();
    if (const Rigidbody* body = collider.AttachedRigidbody(); body && &body->Object() != &collider.Object()) {
        std::ranges::copy(body->Object().GetComponents<Component>(), std::back_inserter(components));
    }
    return components;
}

void NotifyOfTrigger(Component& component, Collider& other, bool begins) {
    auto* listener = dynamic_cast<TriggerListener*>(&component);
    if (!listener) return;
    CallGuarded(typeid(component), begins ? "OnTriggerEnter" : "OnTriggerExit", [&] {
        if (begins) listener->OnTriggerEnter(other);
        else listener->OnTriggerExit(other);
    });
}

void NotifyOfCollision(Component& component, const Collision& collision, bool begins) {
    auto* listener = dynamic_cast<CollisionListener*>(&component);
    if (!listener) return;
    CallGuarded(typeid(component), begins ? "OnCollisionEnter" : "OnCollisionExit", [&] {
        if (begins) listener->OnCollisionEnter(collision);
        else listener->OnCollisionExit(collision);
    });
}

}  // namespace

bool ContactPairs::Side::Present() const {
    const ColliderBody* body = collider ? ColliderBody::Of(*collider) : nullptr;
    return body && body->EnableCount() == enableCount && !body->IsPooled();
}

void ContactPairs::Add(const ColliderBody& a, const ColliderBody& b, bool trigger, ContactPoint at) {
    // Objects that wait in a pool may still be active, but must not touch anything.
    if (a.IsPooled() || b.IsPooled()) return;

    // With the enable count, a collider counts as a new one after it was disabled and enabled again. Its contacts then
    // begin again, too.
    const auto sideOf = [](const ColliderBody& body) {
        return Side{.collider = &body.Owner(), .serial = body.Serial(), .enableCount = body.EnableCount()};
    };
    Pair pair{.older = sideOf(a), .newer = sideOf(b), .trigger = trigger, .at = at};
    // Serial numbers rise, so the collider with the lower one was created first.
    if (pair.older.serial > pair.newer.serial) {
        std::swap(pair.older, pair.newer);
        pair.at.normal = -at.normal;
    }
    mNow.push_back(pair);
}

void ContactPairs::AddDifference(const std::vector<Pair>& pairs, const std::vector<Pair>& otherPairs, bool begins,
                                 std::vector<Change>& changes) {
    for (const Pair& pair : pairs) {
        const bool isInBoth = std::ranges::binary_search(otherPairs, pair.Key(), {}, &Pair::Key);
        if (isInBoth) continue;
        // Two colliders may touch at several points. These follow each other in the list, and belong to one change.
        const bool isNextPoint = !changes.empty() && changes.back().pair.Key() == pair.Key();
        if (!isNextPoint) changes.push_back({.pair = pair, .begins = begins, .contacts = {}});
        if (begins && !pair.trigger) changes.back().contacts.push_back(pair.at);
    }
}

std::vector<ContactPairs::Change> ContactPairs::TakeChanges() {
    // The key identifies the two colliders, so sorting puts all points where they touch next to each other. Of these
    // points, the one whose normal points up most, as seen from the older collider, comes first: some listeners only
    // look at the first contact, to find out whether they stand on the other collider. Ties are decided by the
    // position.
    std::ranges::sort(mNow, {}, [](const Pair& pair) {
        const float downwards = -pair.at.normal.y;
        return std::tuple(pair.Key(), downwards, pair.at.point.x, pair.at.point.y, pair.at.point.z);
    });

    // Each pair of colliders gets a single change, even if they touch at several points.
    std::vector<Change> changes;
    AddDifference(mBefore, mNow, /*begins=*/false, changes);
    AddDifference(mNow, mBefore, /*begins=*/true, changes);
    // Report the changes in the order in which the colliders were created, whether the contacts have begun or ended.
    std::ranges::sort(changes, {}, [](const Change& change) { return change.pair.Key(); });
    mBefore.swap(mNow);
    mNow.clear();
    return changes;
}

void ContactPairs::Deliver() {
    for (Change& change : TakeChanges()) {
        Notify(change, change.pair.older, change.pair.newer);
        // For the newer collider, the normals point in the opposite direction.
        for (ContactPoint& contact : change.contacts) contact.normal = -contact.normal;
        Notify(change, change.pair.newer, change.pair.older);
    }
}

void ContactPairs::Notify(const Change& change, const Side& own, const Side& other) {
    if (!own.Present()) return;

    // The pointers stay valid, because components that a listener destroys are only freed at the end of the frame.
    for (Component* component : ComponentsOf(*own.collider)) {
        // A listener may have disabled one of the colliders.
        if (!own.Present() || !other.Present()) return;
        if (!component->IsActiveAndEnabled()) continue;
        if (change.pair.trigger) {
            NotifyOfTrigger(*component, *other.collider, change.begins);
        } else {
            NotifyOfCollision(*component, {*own.collider, *other.collider, change.contacts}, change.begins);
        }
    }
}

}  // namespace Quillory
