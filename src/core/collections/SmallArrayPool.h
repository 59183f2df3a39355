#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/base/Debug.h"
#include "engine/base/Error.h"
#include "engine/base/Runtime.h"

namespace Quillory {

/// Converts array lengths to bucket indices and back. Each bucket holds arrays of one length, a power of two.
struct Utilities {
    static constexpr int32_t SelectBucketIndex(int32_t bufferSize, int32_t nMinSizeBits) {
        return std::bit_width((static_cast<uint32_t>(bufferSize) - 1) >> nMinSizeBits);
    }
    static constexpr int32_t GetMaxSizeForBucket(int32_t binIndex, int32_t nMinSize) { return nMinSize << binIndex; }
};

/// A pool of small arrays with lengths of 2, 4, 8 and so on, up to 1024. Keeps at most `maxArraysPerBucket` arrays of
/// each length. The caller owns a rented array; if it is never returned, it is simply freed.
template <class T>
class SmallArrayPool {
public:
    using Array = std::vector<T>;

    SmallArrayPool(int32_t maxArrayLength, int32_t maxArraysPerBucket) {
        if (maxArrayLength < 1) throw Error("Out of range: maxArrayLength");
        if (maxArraysPerBucket < 1) throw Error("Out of range: maxArraysPerBucket");
        const int32_t largest = Utilities::SelectBucketIndex(std::clamp(maxArrayLength, 2, 1024), 1);
        for (int32_t i = 0; i <= largest; ++i) {
            _buckets.push_back({static_cast<size_t>(Utilities::GetMaxSizeForBucket(i, 2)), maxArraysPerBucket});
        }
    }

    /// Returns an array with at least the given length. It may still contain old values.
    Array Rent(int32_t minimumLength) {
        if (minimumLength < 0) throw Error("Out of range: minimumLength");
        if (minimumLength == 0) return {};
        const size_t first = Utilities::SelectBucketIndex(minimumLength, 1);
        if (first >= _buckets.size()) return Array(minimumLength);
        for (size_t i = first; i < std::min(first + 2, _buckets.size()); ++i) {
            if (_buckets[i].rentedCount < _buckets[i].maxCount) return _buckets[i].Rent();
        }
        return Array(_buckets[first].length);
    }

    /// Takes an array back. Frees it if it exceeds the pool's maximum length; throws `Error` if the pool has no arrays
    /// of its length.
    void Return(Array array, bool clearArray = false) {
        if (array.empty()) return;
        const size_t index = Utilities::SelectBucketIndex(static_cast<int32_t>(array.size()), 1);
        if (index >= _buckets.size()) return;
        Bucket& bucket = _buckets[index];
        if (array.size() != bucket.length) {
            Debug::LogError("Buffer Length is:{0}", bucket.length);
            Debug::LogError("Array Length is:{0}", array.size());
            throw Error("BufferNotFromPool: array");
        }
        if (clearArray) std::fill(array.begin(), array.end(), T());
        bucket.Return(std::move(array));
    }

    void LogPoolState() const {
        for (size_t i = 0; i < _buckets.size(); ++i) {
            Debug::Log("****Bucket-{0},Size:{1},Allocated Slot Count:{2},Used Index{3}", i, _buckets[i].length,
                       _buckets[i].idle.size(), _buckets[i].rentedCount);
        }
    }

private:
    struct Bucket {
        Array Rent() {
            ++rentedCount;
            if (idle.empty()) return Array(length);
            Array array = std::move(idle.back());
            idle.pop_back();
            return array;
        }
        /// Drops the array if more arrays are returned than were rented.
        void Return(Array array) {
            if (rentedCount == 0) return;
            --rentedCount;
            idle.push_back(std::move(array));
        }

        size_t length;
        int32_t maxCount;
        int32_t rentedCount = 0;
        std::vector<Array> idle;
    };

    std::vector<Bucket> _buckets;
};

}  // namespace Quillory
