#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/log/GameDebug.h"

namespace Quillory {

/// Keeps the last `capacity` values: when the list is full, a new value overwrites the oldest.
template <class T>
class CircularList {
public:
    explicit CircularList(int32_t capacity) {
        if (capacity < 1) throw Error("Out of range: capacity");
        m_Elements.resize(static_cast<size_t>(capacity));
    }

    void Add(const T& item) {
        m_Elements[Slot(m_Count)] = item;
        if (m_Count < Capacity()) ++m_Count;
        else m_First = Slot(1);
    }

    /// Index 0 is the oldest value. If the list is full, index -1 is the newest value, -2 the one before it, and so on.
    T& operator[](int32_t i) {
        GameDebug::Assert(i < m_Count);
        return m_Elements[Slot(i)];
    }
    const T& operator[](int32_t i) const { return const_cast<CircularList&>(*this)[i]; }

    int32_t Capacity() const { return static_cast<int32_t>(m_Elements.size()); }
    int32_t Count() const { return m_Count; }
    int32_t HeadIndex() const { return m_First; }
    /// Returns all slots in memory order, which is not the order of the values.
    std::span<T> GetArray() { return m_Elements; }

    void Clear() { Reset(0, 0); }
    void Reset(int32_t headIndex, int32_t count) {
        m_First = headIndex;
        m_Count = count;
    }

private:
    size_t Slot(int32_t i) const {
        const int32_t slot = (m_First + i) % Capacity();
        return static_cast<size_t>(slot < 0 ? slot + Capacity() : slot);
    }

    int32_t m_First = 0;
    int32_t m_Count = 0;
    std::vector<T> m_Elements;
};

}  // namespace Quillory
