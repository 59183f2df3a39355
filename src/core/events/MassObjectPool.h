#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

namespace Quillory {

template <class T>
class MassObjectPool;

/// Base class for objects in a `MassObjectPool`. Stores the object's pool, its index there, and whether it is idle.
/// Copying an object doesn't copy any of these.
class Pooled {
public:
    Pooled() = default;
    Pooled(const Pooled&) {}
    Pooled& operator=(const Pooled&) { return *this; }

private:
    template <class T>
    friend class MassObjectPool;

    void* mPool = nullptr;
    size_t mIndex = 0;
    bool mIdle = false;
};

/// A pool of reusable objects. It owns all its objects, even those in use. They are only deleted by `Empty` or the
/// destructor, so that the pool can detect an object that is returned twice.
template <class T>
class MassObjectPool {
public:
    explicit MassObjectPool(size_t capacity = std::numeric_limits<size_t>::max()) : mCapacity(capacity) {}
    MassObjectPool(const MassObjectPool&) = delete;

    T* Rent() {
        if (mIdle.empty()) return Make();
        T* record = mIdle.back();
        mIdle.pop_back();
        record->mIdle = false;
        return record;
    }

    /// Takes an object back and resets it. Does nothing and returns false if the object was already returned or belongs
    /// to another pool.
    bool Return(T* record) {
        if (record->mPool != this || record->mIdle) return false;
        record->Reset();
        record->mIdle = true;
        mIdle.push_back(record);
        return true;
    }

    /// Returns the number of idle objects, capped at the capacity. The pool may contain more.
    size_t Count() const { return std::min(mIdle.size(), mCapacity); }

    /// Deletes the idle objects, and sets a new capacity. Objects in use can still be returned.
    void Empty(size_t capacity) {
        for (T* record : mIdle) Drop(*record);
        mIdle.clear();
        mCapacity = capacity;
    }

private:
    T* Make() {
        T* record = mAll.emplace_back(std::make_unique<T>()).get();
        record->mPool = this;
        record->mIndex = mAll.size() - 1;
        return record;
    }

    void Drop(T& record) {
        const size_t index = record.mIndex;
        std::swap(mAll[index], mAll.back());
        mAll[index]->mIndex = index;
        mAll.pop_back();
    }

    size_t mCapacity;
    std::vector<std::unique_ptr<T>> mAll;
    std::vector<T*> mIdle;
};

}  // namespace Quillory
