#include "engine/physics/ContactPairs.h"

#include "engine/base/CallGuarded.h"
#include "engine/physics/ColliderBody.h"
#include "engine/physics/Rigidbody.h"

namespace Quillory {

bool ContactPairs::Side::Present() const {
    const ColliderBody* body = collider ? ColliderBody::Of(*collider) : nullptr;
    return body && body->EnableCount() == enableCount && !body->IsPooled();
}

void ContactPairs::Add(const ColliderBody& a, const ColliderBody& b, bool trigger, ContactPoint at) {
    if (a.IsPooled() || b.IsPooled()) return;
    Pair pair{{&a.Owner(), a.Serial(), a.EnableCount()}, {&b.Owner(), b.Serial(), b.EnableCount()}, trigger, at};
    if (pair.older.serial > pair.newer.serial) {
        std::swap(pair.older, pair.newer);
        pair.at.normal = -at.normal;
    }
    mNow.push_back(pair);
}

std::vector<ContactPairs::Change> ContactPairs::TakeChanges() {
    std::ranges::sort(mNow, {}, [](const Pair& pair) {
        return std::tuple(pair.Key(), -pair.at.normal.y, pair.at.point.x, pair.at.point.y, pair.at.point.z);
    });
    std::vector<Change> changes;
    const auto collect = [&](const std::vector<Pair>& pairs, const std::vector<Pair>& without, bool begins) {
        for (const Pair& pair : pairs) {
            if (std::ranges::binary_search(without, pair.Key(), {}, &Pair::Key)) continue;
            if (changes.empty() || changes.back().pair.Key() != pair.Key()) changes.push_back({pair, begins, {}});
            if (begins && !pair.trigger) changes.back().contacts.push_back(pair.at);
        }
    };
    collect(mBefore, mNow, false);
    collect(mNow, mBefore, true);
    std::ranges::sort(changes, {}, [](const Change& change) { return change.pair.Key(); });
    mBefore.swap(mNow);
    mNow.clear();
    return changes;
}

void ContactPairs::Deliver() {
    for (Change& change : TakeChanges()) {
        Notify(change, change.pair.older, change.pair.newer);
        for (ContactPoint& contact : change.contacts) contact.normal = -contact.normal;
        Notify(change, change.pair.newer, change.pair.older);
    }
}

void ContactPairs::Notify(const Change& change, const Side& own, const Side& other) {
    if (!own.Present()) return;
    std::vector<Component*> listeners = own.collider->Object().GetComponents<Component>();
    if (const Rigidbody* body = own.collider->AttachedRigidbody(); body && &body->Object() != &own.collider->Object()) {
        std::ranges::copy(body->Object().GetComponents<Component>(), std::back_inserter(listeners));
    }
    // The pointers stay valid, because components that a listener destroys are only freed at the end of the frame.
    for (Component* component : listeners) {
        if (!own.Present() || !other.Present()) return;
        if (!component->IsActiveAndEnabled()) continue;
        if (change.pair.trigger) {
            auto* listener = dynamic_cast<TriggerListener*>(component);
            if (!listener) continue;
            CallGuarded(typeid(*component), change.begins ? "OnTriggerEnter" : "OnTriggerExit", [&] {
                change.begins ? listener->OnTriggerEnter(*other.collider) : listener->OnTriggerExit(*other.collider);
            });
        } else if (auto* listener = dynamic_cast<CollisionListener*>(component)) {
            const Collision collision{*own.collider, *other.collider, change.contacts};
            CallGuarded(typeid(*component), change.begins ? "OnCollisionEnter" : "OnCollisionExit", [&] {
                change.begins ? listener->OnCollisionEnter(collision) : listener->OnCollisionExit(collision);
            });
        }
    }
}

}  // namespace Quillory
