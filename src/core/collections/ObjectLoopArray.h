#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Error.h"

namespace Quillory {

/// A queue of fixed length whose objects are used again; a full one drops its oldest. Nothing in the game uses it:
/// a `std::deque` does.
template <class T>
class ObjectLoopArray {
public:
    explicit ObjectLoopArray(uint16_t length) : _array(length) {
        if (length == 0) throw Error("Out of range: length");
    }

    /// The object at the end of the queue, to be filled.
    T& GetEmptyObject() {
        T& object = _array[(_arrayHead + _arrayCount) % _array.size()];
        if (_arrayCount < _array.size()) ++_arrayCount;
        else Advance();
        return object;
    }
    /// Takes out the oldest; none when the queue is empty. The object is used again later.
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
