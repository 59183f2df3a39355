#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Quillory {

/// A byte queue of fixed capacity. It doesn't wrap around, despite its name: `Regroup` frees the space of bytes that
/// were read.
class RingBuffer {
public:
    explicit RingBuffer(int capacity) : mBuffer(capacity) {}

    /// Appends the bytes. If there isn't enough room for all of them, returns false and appends nothing.
    bool AppendData(std::span<const uint8_t> data);
    /// Copies the next bytes without removing them. If there aren't enough, logs an error and returns false.
    bool GetData(std::span<uint8_t> target) const;
    bool PopData(std::span<uint8_t> target);
    bool PopData(int count);

    int GetBuffValidSize() const { return mWriteIndex - mReadIndex; }
    /// Moves the unread bytes to the start of the buffer.
    void Regroup();
    void Reset() { mReadIndex = mWriteIndex = 0; }

    /// The unread bytes. Valid until the queue changes.
    std::span<uint8_t> Pending() { return {mBuffer.data() + mReadIndex, mBuffer.data() + mWriteIndex}; }
    /// The free space after the unread bytes. After writing to it, call `Extend` to append the new bytes.
    std::span<uint8_t> Room() { return std::span(mBuffer).subspan(mWriteIndex); }
    void Extend(int count) { mWriteIndex += count; }
    /// Keeps only the first `count` unread bytes.
    void Truncate(int count) { mWriteIndex = mReadIndex + count; }

private:
    bool HasBytes(int count) const;

    std::vector<uint8_t> mBuffer;
    int mWriteIndex = 0;
    int mReadIndex = 0;
};

}  // namespace Quillory
