#include "protocol/codec/ByteBuffer.h"

namespace Quillory {

uint8_t* ByteBuffer::Grow(uint8_t* cursor, size_t more) {
    const size_t used = cursor - mBytes.get();
    const size_t capacity = std::max(used * 2, used + more) + 2 * Room;
    std::unique_ptr<uint8_t[]> bytes(new uint8_t[capacity]);
    if (used) std::memcpy(bytes.get(), mBytes.get(), used);
    mBytes = std::move(bytes);
    mLimit = mBytes.get() + capacity - Room;
    return mBytes.get() + used;
}

}  // namespace Quillory
