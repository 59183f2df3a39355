#pragma once

#include "core/collections/SmallArrayPool.h"

namespace Quillory {

/// Provides one shared array pool per element type. `Shared` returns null until `CreateSmallPool` is called.
template <class T>
class ArrayPool {
public:
    static SmallArrayPool<T>* Shared() { return Runtime::State<SharedInstance>().pool.get(); }

    /// Creates the pool. Logs an error and returns null if the element type already has one.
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
