#include "net/MessagePacker.h"

#include "engine/base/Debug.h"
#include "net/NetDefines.h"

namespace Quillory {

void MessagePacker::PackData2Buffer(RingBuffer& buffer, int tMsgId, std::span<const uint8_t> body) {
    const size_t length = NetDefines::MSG_HEAD_LENGTH + body.size();
    const auto room = buffer.Room();
    if (length > room.size()) {
        return Debug::LogError("BufData length is not enough,tMsgId :{0}", tMsgId);
    }
    MsgHead{static_cast<int32_t>(length), tMsgId}.EncodeNoGC(room.data());
    std::copy(body.begin(), body.end(), room.begin() + NetDefines::MSG_HEAD_LENGTH);
    buffer.Extend(static_cast<int>(length));
}

}  // namespace Quillory
