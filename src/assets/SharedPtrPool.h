#pragma once

#include <memory>
#include <vector>

#include "engine/base/Runtime.h"

namespace Quillory {

/// Pool of unloaded `Asset` and `Bundle` objects. An object returns to the pool when its last `shared_ptr` is released.
template <class T>
class SharedPtrPool {
public:
    static std::shared_ptr<T> Take() {
        auto& free = Runtime::State<SharedPtrPool>().mFree;
        if (free.empty()) return {new T(), &Return};
        T* record = free.back().release();
        free.pop_back();
        return {record, &Return};
    }

private:
    static void Return(T* record) {
        std::unique_ptr<T> owned(record);
        if (!Runtime::Has<SharedPtrPool>()) return;
        Runtime::State<SharedPtrPool>().mFree.push_back(std::move(owned));
    }

    std::vector<std::unique_ptr<T>> mFree;
};

}  // namespace Quillory
