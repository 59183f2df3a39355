#pragma once

#include "net/sockets/ConvertEndianHelper.h"

namespace Quillory {

struct NetDefines {
    static constexpr int MSG_HEAD_LENGTH = 8;
    /// Maximum number of received frames that a session dispatches per update.
    static constexpr int TICK_PROCESS_MSG_COUNT = 50;
    /// Size of each transport buffer in bytes. This is also the maximum length of a frame, including its header.
    static constexpr int SBUF_SIZE = 81920;

    /// Whether connections are encrypted.
    static constexpr bool IsOpenSecurity() { return true; }
};

/// Header of a frame. `mMsgLen` includes the header itself.
struct MsgHead {
    /// Bits of `mMsgId` that contain the message ID. The bits above are flags.
    static constexpr int kIdMask = 0xFFFFFF;

    int32_t mMsgLen = 0;
    int32_t mMsgId = 0;

    static MsgHead Decode(const uint8_t* from) {
        return {ConvertEndianHelper::Read<int32_t>(from), ConvertEndianHelper::Read<int32_t>(from + 4)};
    }
    void EncodeNoGC(uint8_t* to) const { ConvertEndianHelper::Write(ConvertEndianHelper::Write(to, mMsgLen), mMsgId); }
};

}  // namespace Quillory
