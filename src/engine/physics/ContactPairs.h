#pragma once

#include <tuple>
#include <vector>

#include "engine/physics/Contacts.h"

namespace Quillory {

class ColliderBody;

/// Keeps track of which colliders touch, and notifies listeners when two colliders start or stop touching.
class ContactPairs {
public:
    void AddTrigger(const ColliderBody& a, const ColliderBody& b) { Add(a, b, true, {}); }
    /// The contact normal must point from `b` to `a`.
    void AddCollision(const ColliderBody& a, const ColliderBody& b, const ContactPoint& at) { Add(a, b, false, at); }
    /// Ends the step. Notifies the listeners of all changes, in the order in which the colliders were created.
    void Deliver();

private:
    struct Side {
        Ref<Collider> collider;
        uint64_t serial = 0;
        /// The collider's enable count at the time of the contact. If the collider's current count is different, it has
        /// been disabled since then.
        uint64_t enableCount = 0;

        bool Present() const;
    };
    /// If two colliders touch at several points, there is one pair for each point.
    struct Pair {
        Side older, newer;
        bool trigger = false;
        ContactPoint at;

        auto Key() const {
            return std::tuple(older.serial, newer.serial, older.enableCount, newer.enableCount, trigger);
        }
    };
    /// Two colliders that have started or stopped touching.
    struct Change {
        Pair pair;
        bool begins;
        /// All points where the colliders touch. Empty for triggers, and if the contact has ended.
        std::vector<ContactPoint> contacts;
    };

    /// Adds a point where two colliders touch in the current step. If `trigger` is false, the normal of `at` must point
    /// from `b` to `a`.
    void Add(const ColliderBody& a, const ColliderBody& b, bool trigger, ContactPoint at);
    /// Adds a change for each pair of colliders that is in `pairs`, but not in `otherPairs`. Both must be sorted by
    /// `Key`.
    static void AddDifference(const std::vector<Pair>& pairs, const std::vector<Pair>& otherPairs, bool begins,
                              std::vector<Change>& changes);
    /// Returns the differences between the last step and the current one, and starts the next step.
    std::vector<Change> TakeChanges();
    /// Reports a change to the listeners of the collider `own`. `other` is the collider that it touches.
    static void Notify(const Change& change, const Side& own, const Side& other);

    /// The pairs that touched in the last step, sorted by `Key`.
    std::vector<Pair> mBefore;
    /// The pairs that have touched in the current step so far.
    std::vector<Pair> mNow;
};

}  // namespace Quillory
