#pragma once

#include "core/collections/SmallArrayPool.h"

namespace Quillory {

/// The arrays that all users of an element type share. There is none until `CreateSmallPool`.
template <class T>
class ArrayPool {
public:
    static SmallArrayPool<T>* Shared() { return Runtime::State<SharedInstance>().pool.get(); }

    /// Makes the pool of the element type; none, and an error line, when the type has one already.
    static SmallArrayPool<T>* CreateSmallPool(int32_t maxArrayLength, int32_t maxArraysPerBucket) {
        auto& pool = Runtime::State<SharedInstance>().pool;
        if (pool) {
            Debug::LogError("SmallArrayPool Already Created!");
            return nullptr;
        }
        pool = std::make_unique<SmallArrayPool<T>>(maxArrayLength, maxArraysPerBucket);
        Debug::Log("Create SmallArraytPool for:{0}", maxArrayLength);
        return pool.get();
    }

private:
    struct SharedInstance {
        std::unique_ptr<SmallArrayPool<T>> pool;
    };
};

}  // namespace Quillory
