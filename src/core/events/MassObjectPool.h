#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

namespace Quillory {

template <class T>
class MassObjectPool;

/// Base of records that are lent out by a pool: whose they are, and whether they lie there. Copying a record copies
/// neither.
class Pooled {
public:
    Pooled() = default;
    Pooled(const Pooled&) {}
    Pooled& operator=(const Pooled&) { return *this; }

private:
    template <class T>
    friend class MassObjectPool;

    void* mPool = nullptr;
    size_t mPlace = 0;
    bool mIdle = false;
};

/// Lends out empty records and counts up to `capacity` idle ones. It owns them all, lent ones too, and frees none
/// before `Empty`, so that it can tell every second return.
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

    /// Takes a record back; false, and nothing happens, when it lies in the pool already or is not the pool's.
    bool Return(T* record) {
        if (record->mPool != this || record->mIdle) return false;
        record->Reset();
        record->mIdle = true;
        mIdle.push_back(record);
        return true;
    }

    size_t Count() const { return std::min(mIdle.size(), mCapacity); }

    /// Drops the idle records; lent ones may still come back.
    void Empty(size_t capacity) {
        for (T* record : mIdle) Drop(*record);
        mIdle.clear();
        mCapacity = capacity;
    }

private:
    T* Make() {
        T* record = mAll.emplace_back(std::make_unique<T>()).get();
        record->mPool = this;
        record->mPlace = mAll.size() - 1;
        return record;
    }

    void Drop(T& record) {
        const size_t place = record.mPlace;
        std::swap(mAll[place], mAll.back());
        mAll[place]->mPlace = place;
        mAll.pop_back();
    }

    size_t mCapacity;
    std::vector<std::unique_ptr<T>> mAll;
    std::vector<T*> mIdle;
};

}  // namespace Quillory
