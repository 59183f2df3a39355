/*
 * Manages the table of counters behind `Life`: each tracked object takes a place, and raising its
 * count tells all copies of the object's `Life` that it is gone.
 */
#include "engine/base/Life.h"

#include <deque>
#include <mutex>
#include <vector>

namespace Quillory {

namespace {

struct Places {
    std::mutex lock;
    std::deque<uint32_t> counts;
    std::vector<uint32_t*> free;
};

/// Never released, because references may still be checked while static objects are destroyed.
Places& AllPlaces() {
    static Places* places = new Places();
    return *places;
}

}  // namespace

Tracked::Tracked() {
    Places& places = AllPlaces();
    std::lock_guard guard(places.lock);
    uint32_t* place = nullptr;
    if (places.free.empty()) {
        // Growing a deque at its end doesn't move its elements, so pointers to them stay valid.
        place = &places.counts.emplace_back(1);
    } else {
        place = places.free.back();
        places.free.pop_back();
    }
    mLife.mCount = place;
    mLife.mStart = *place;
}

void Tracked::EndLife() {
    // Without this, the destructor would free the place again after an early call.
    if (!mLife.Alive()) return;
    Places& places = AllPlaces();
    std::lock_guard guard(places.lock);
    auto* place = const_cast<uint32_t*>(mLife.mCount);
    ++*place;
    places.free.push_back(place);
}

}  // namespace Quillory
