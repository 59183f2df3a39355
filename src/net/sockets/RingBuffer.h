#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Quillory {

/// A byte queue of fixed capacity. Chunks go in whole or not at all. It does not wrap round: the room of what was read
/// comes back with `Regroup`.
class RingBuffer {
public:
    explicit RingBuffer(int capacity) : mBuffer(capacity) {}

    /// Adds a chunk; false when it does not fit behind what is pending.
    bool AppendData(std::span<const uint8_t> data);
    /// Copies the next bytes, which stay in the queue. False, and an error line, when there are fewer.
    bool GetData(std::span<uint8_t> target) const;
    bool PopData(std::span<uint8_t> target);
    bool PopData(int count);

    int GetBuffValidSize() const { return mWriteIndex - mReadIndex; }
    /// Moves the pending bytes to the start of the buffer.
    void Regroup();
    void Reset() { mReadIndex = mWriteIndex = 0; }

    /// The pending bytes in place, until the queue changes.
    std::span<uint8_t> Pending() { return {mBuffer.data() + mReadIndex, mBuffer.data() + mWriteIndex}; }
    /// The room behind the pending bytes, to be filled in place; `Extend` then appends what was written there.
    std::span<uint8_t> Room() { return std::span(mBuffer).subspan(mWriteIndex); }
    void Extend(int count) { mWriteIndex += count; }
    /// Keeps only the first `count` of the pending bytes.
    void Truncate(int count) { mWriteIndex = mReadIndex + count; }

private:
    bool Holds(int count) const;

    std::vector<uint8_t> mBuffer;
    int mWriteIndex = 0;
    int mReadIndex = 0;
};

}  // namespace Quillory
