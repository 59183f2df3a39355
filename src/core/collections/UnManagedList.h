#pragma once

#include <algorithm>
#include <vector>

#include "engine/base/Error.h"

namespace Quillory {

/// A growable list of trivially copyable records, with a capacity of at least 4. Unused: the game uses `std::vector`.
template <class T>
class UnManagedList {
    static_assert(std::is_trivially_copyable_v<T>);

public:
    explicit UnManagedList(uint32_t capacity) { mElements.reserve(std::max(4u, capacity)); }

    void Add(const T& t) {
        const T copy = t;  // `t` may be an element of this list.
        EnsureCapacity(Count() + 1);
        mElements.push_back(copy);
    }
    /// Ensures that the capacity is at least `newCapacity`. If the list has to grow, reserves at least twice its
    /// current length.
    void EnsureCapacity(uint32_t newCapacity) {
        if (Capacity() < newCapacity) mElements.reserve(std::max(newCapacity, 2 * Count()));
    }
    uint32_t Count() const { return static_cast<uint32_t>(mElements.size()); }
    uint32_t Capacity() const { return static_cast<uint32_t>(mElements.capacity()); }
    T& operator[](uint32_t index) {
        if (index >= Count()) throw Error("Out of range: index");
        return mElements[index];
    }
    T Get(uint32_t index) { return (*this)[index]; }
    /// Removes all records but keeps the memory. `Dispose` also frees the memory.
    void Clear() { mElements.clear(); }
    void Dispose() { std::vector<T>().swap(mElements); }

private:
    std::vector<T> mElements;
};

}  // namespace Quillory
