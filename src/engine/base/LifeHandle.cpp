#include "engine/base/LifeHandle.h"

#include <deque>
#include <mutex>
#include <vector>

namespace Quillory {

namespace {

struct LifeSlots {
    std::mutex lock;
    /// For each slot, the number of objects that have used the slot and were destroyed. Handles point to these numbers.
    std::deque<uint32_t> counts;
    /// Slots whose objects were destroyed. They are reused for new objects.
    std::vector<uint32_t*> free;
};

/// Never released, because references may still be checked while static objects are destroyed.
LifeSlots& AllLifeSlots() {
    static LifeSlots* slots = new LifeSlots();
    return *slots;
}

}  // namespace

// Takes a slot for this object. Handles compare the slot's count with the one that they remember: if it has changed,
// the object was destroyed.
Tracked::Tracked() {
    LifeSlots& slots = AllLifeSlots();
    std::lock_guard guard(slots.lock);
    uint32_t* slot = nullptr;
    if (slots.free.empty()) {
        // A deque never moves its elements, so the pointer stays valid.
        slot = &slots.counts.emplace_back(0);
    } else {
        slot = slots.free.back();
        slots.free.pop_back();
    }
    mLife.mCount = slot;
    mLife.mStart = *slot;
}

void Tracked::EndLife() {
    if (!mLife.Alive()) return;
    LifeSlots& slots = AllLifeSlots();
    std::lock_guard guard(slots.lock);
    auto* slot = const_cast<uint32_t*>(mLife.mCount);
    ++*slot;
    slots.free.push_back(slot);
}

}  // namespace Quillory
