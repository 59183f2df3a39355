#pragma once

#include "net/RingBuffer.h"

namespace Quillory {

struct MessagePacker {
    static void PackData2Buffer(RingBuffer& buffer, int tMsgId, std::span<const uint8_t> body);
};

}  // namespace Quillory
