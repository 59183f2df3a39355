#include "protocol/codec/ByteBuffer.h"

namespace Quillory {

uint8_t* ByteBuffer::Grow(uint8_t* cursor, size_t needed) {
    const size_t used = cursor - mBytes.get();
    // `Room` bytes after `mLimit` can always be written without a check. Keep as many free before it, so that the
    // buffer doesn't have to grow again immediately.
    const size_t capacity = std::max(used * 2, used + needed) + 2 * Room;
    std::unique_ptr<uint8_t[]> bytes(new uint8_t[capacity]);
    if (used) std::memcpy(bytes.get(), mBytes.get(), used);
    mBytes = std::move(bytes);
    mLimit = mBytes.get() + capacity - Room;
    return mBytes.get() + used;
}

}  // namespace Quillory
