#pragma once

#include <vector>

#include "engine/physics/Contacts.h"

namespace Quillory {

class ColliderBody;

/// Remembers from step to step which colliders touch, and tells the listeners what has changed.
class ContactPairs {
public:
    void AddTrigger(const ColliderBody& a, const ColliderBody& b) { Add(a, b, true, {}); }
    /// The normal leads from `b` to `a`.
    void AddCollision(const ColliderBody& a, const ColliderBody& b, const ContactPoint& at) { Add(a, b, false, at); }
    /// Ends the step: the pairs are told in the order in which their colliders were made.
    void Deliver();

private:
    struct Side {
        Ref<Collider> collider;
        uint64_t age = 0;
        /// Changes when the collider is switched off and on.
        uint64_t turn = 0;

        bool Present() const;
    };
    /// One for each point of contact.
    struct Pair {
        Side older, newer;
        bool trigger = false;
        ContactPoint at;

        auto Key() const { return std::tuple(older.age, newer.age, older.turn, newer.turn, trigger); }
    };
    struct Change {
        Pair pair;
        bool begins;
        std::vector<ContactPoint> contacts;
    };

    void Add(const ColliderBody& a, const ColliderBody& b, bool trigger, ContactPoint at);
    std::vector<Change> TakeChanges();
    static void Tell(const Change& change, const Side& own, const Side& other);

    std::vector<Pair> mBefore, mNow;
};

}  // namespace Quillory
