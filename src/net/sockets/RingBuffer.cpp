/*
 * Queues bytes in a flat buffer between two indices: appending advances the write index, popping
 * the read index. Popped space at the front counts as room again only after `Regroup`. `GetData`
 * and both `PopData` check `HasBytes` first, so a failed read logs an error and changes nothing.
 */
#include "net/sockets/RingBuffer.h"

#include "engine/base/Debug.h"

namespace Quillory {

bool RingBuffer::AppendData(std::span<const uint8_t> data) {
    if (data.size() > Room().size()) return false;
    std::copy(data.begin(), data.end(), Room().begin());
    Extend(static_cast<int>(data.size()));
    return true;
}

bool RingBuffer::HasBytes(int count) const {
    if (count >= 0 && count <= GetBuffValidSize()) return true;
    Debug::LogError("RecvBuff invalid,fatal error,dataSize={0}", count);
    return false;
}

bool RingBuffer::GetData(std::span<uint8_t> target) const {
    if (!HasBytes(static_cast<int>(target.size()))) return false;
    std::copy_n(mBuffer.begin() + mReadIndex, target.size(), target.begin());
    return true;
}

bool RingBuffer::PopData(std::span<uint8_t> target) {
    return GetData(target) && PopData(static_cast<int>(target.size()));
}

bool RingBuffer::PopData(int count) {
    if (!HasBytes(count)) return false;
    mReadIndex += count;
    return true;
}

void RingBuffer::Regroup() {
    if (mReadIndex == 0) return;
    // The ranges may overlap. Copying from front to back still works, because the destination
    // starts before the source.
    std::copy(mBuffer.begin() + mReadIndex, mBuffer.begin() + mWriteIndex, mBuffer.begin());
    mWriteIndex -= mReadIndex;
    mReadIndex = 0;
}

}  // namespace Quillory
