#pragma once

#include "net/sockets/ConvertEndianHelper.h"

namespace Quillory {

struct NetDefines {
    static constexpr int MSG_HEAD_LENGTH = 8;
    /// The most received frames that one session may dispatch in one pump.
    static constexpr int TICK_PROCESS_MSG_COUNT = 50;
    /// Size of every transport buffer in bytes, and so of the longest frame, head included.
    static constexpr int SBUF_SIZE = 81920;

    /// Whether connections are enciphered.
    static constexpr bool IsOpenSecurity() { return true; }
};

/// The head of a frame. The length counts the head itself.
struct MsgHead {
    /// The part of `mMsgId` that is the message id; the bits above are flags.
    static constexpr int kIdMask = 0xFFFFFF;

    int32_t mMsgLen = 0;
    int32_t mMsgId = 0;

    static MsgHead Decode(const uint8_t* from) {
        return {ConvertEndianHelper::Read<int32_t>(from), ConvertEndianHelper::Read<int32_t>(from + 4)};
    }
    void EncodeNoGC(uint8_t* to) const { ConvertEndianHelper::Write(ConvertEndianHelper::Write(to, mMsgLen), mMsgId); }
};

}  // namespace Quillory
