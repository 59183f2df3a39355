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
        const size_t largest = BucketFor(std::clamp(maxArrayLength, kMinLength, kMaxLength));
        for (size_t i = 0; i <= largest; ++i) {
            const int32_t length = Utilities::GetMaxSizeForBucket(static_cast<int32_t>(i), kMinLength);
            _buckets.push_back({static_cast<size_t>(length), maxArraysPerBucket});
        }
    }

    /// Returns an array with at least the given length. It may still contain old values.
    Array Rent(int32_t minimumLength) {
        if (minimumLength < 0) throw Error("Out of range: minimumLength");
        if (minimumLength == 0) return {};
        const size_t best = BucketFor(minimumLength);
        if (best >= _buckets.size()) return Array(minimumLength);
        // If all arrays of the best length are rented, take one of the next length.
        for (const size_t i : {best, best + 1}) {
            if (i < _buckets.size() && _buckets[i].rentedCount < _buckets[i].maxCount) return _buckets[i].Rent();
        }
        return Array(_buckets[best].length);
    }

    /// Takes an array back. Frees it if it exceeds the pool's maximum length; throws `Error` if the pool has no arrays
    /// of its length.
    void Return(Array array, bool clearArray = false) {
        if (array.empty()) return;
        const size_t index = BucketFor(static_cast<int32_t>(array.size()));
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
    static constexpr int32_t kMinLength = 2, kMaxLength = 1024;

    /// Returns the index of the bucket with the shortest arrays that have at least the given length. The bucket may not
    /// exist.
    static size_t BucketFor(int32_t length) {
        constexpr int32_t kBitsOfMinLength = 1;
        static_assert(1 << kBitsOfMinLength == kMinLength);
        return Utilities::SelectBucketIndex(length, kBitsOfMinLength);
    }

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
