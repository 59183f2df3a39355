#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Quillory {

/// Byte arrays that are lent again and again, so that sending and receiving costs no memory in the long run.
struct ByteBufferPool {
    struct Return {
        void operator()(std::vector<uint8_t>* buffer) const;
    };
    using Lease = std::unique_ptr<std::vector<uint8_t>, Return>;

    /// Fills the pool with `count` buffers of `capacity` bytes, unless it holds as many already.
    static void Initialize(int count, int capacity);
    /// A copy of the bytes, in the buffer that came back last.
    static Lease Allocate(std::span<const uint8_t> bytes);
    /// Logs what the pool holds, for the developer console.
    static void LogPool();
};

}  // namespace Quillory
