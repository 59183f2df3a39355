#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Error.h"

namespace Quillory {

/// A ring buffer that reuses its objects. When it is full, a new object replaces the oldest. Unused: the game uses
/// `std::deque`.
template <class T>
class ObjectLoopArray {
public:
    explicit ObjectLoopArray(uint16_t length) : _array(length) {
        if (length == 0) throw Error("Out of range: length");
    }

    /// Appends an object and returns it, so that the caller can fill it. It may still contain old values.
    T& GetEmptyObject() {
        T& object = _array[(_arrayHead + _arrayCount) % _array.size()];
        if (_arrayCount < _array.size()) ++_arrayCount;
        else Advance();
        return object;
    }
    /// Removes and returns the oldest object; null if the queue is empty. The object is valid until `GetEmptyObject`
    /// reuses it.
    T* NextObject() {
        if (_arrayCount == 0) return nullptr;
        T* object = &_array[_arrayHead];
        Advance();
        --_arrayCount;
        return object;
    }
    uint16_t arrayCount() const { return _arrayCount; }
    void Cleanup() { _arrayHead = _arrayCount = 0; }

private:
    void Advance() { _arrayHead = static_cast<uint16_t>((_arrayHead + 1) % _array.size()); }

    std::vector<T> _array;
    uint16_t _arrayCount = 0;
    uint16_t _arrayHead = 0;
};

}  // namespace Quillory
