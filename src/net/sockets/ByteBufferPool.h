#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Quillory {

/// Reuses byte buffers, so that sending and receiving doesn't keep allocating memory.
struct ByteBufferPool {
    struct Return {
        void operator()(std::vector<uint8_t>* buffer) const;
    };
    using Lease = std::unique_ptr<std::vector<uint8_t>, Return>;

    /// Adds `count` buffers of `capacity` bytes, unless the pool already has that many.
    static void Initialize(int count, int capacity);
    /// Copies the bytes into a buffer from the pool.
    static Lease Allocate(std::span<const uint8_t> bytes);
    /// Logs the number of free buffers, for the developer console.
    static void LogPool();
};

}  // namespace Quillory
