#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Quillory {

/// A growable byte array, lent from a pool of the process.
class ByteBuffer {
public:
    /// Gives the buffer back.
    struct Dispose {
        void operator()(ByteBuffer* buffer) const;
    };
    using Lease = std::unique_ptr<ByteBuffer, Dispose>;

    explicit ByteBuffer(int capacity) : buf(capacity) {}

    /// Fills the pool, unless it holds as many already.
    static void Initialize(int count, int capacity);
    /// The buffer that came back last, whatever its size, or a new one of that capacity.
    static Lease Allocate(int capacity);
    /// For the developer console.
    static void LogPool();

    void WriteBytes(std::span<const uint8_t> source);
    std::span<const uint8_t> Readable() const { return std::span(buf).first(writeIndex); }
    int ReadableBytes() const { return writeIndex; }
    int Capacity() const { return static_cast<int>(buf.size()); }
    void Clear() { writeIndex = 0; }

private:
    std::vector<uint8_t> buf;
    int writeIndex = 0;
};

}  // namespace Quillory
