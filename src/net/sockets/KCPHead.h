#pragma once

#include "net/sockets/ConvertEndianHelper.h"
#include "net/sockets/KCP.h"

namespace Quillory {

enum : int {
    // Resend timeout: minimum in no-delay mode and otherwise, initial value, and maximum.
    IKCP_RTO_NDL = 30,
    IKCP_RTO_MIN = 100,
    IKCP_RTO_DEF = 200,
    IKCP_RTO_MAX = 60000,

    // Commands of segments: data, an acknowledgement, a request for the receive window, and the answer to this request.
    IKCP_CMD_PUSH = 81,
    IKCP_CMD_ACK = 82,
    IKCP_CMD_WASK = 83,
    IKCP_CMD_WINS = 84,

    // Bits of `KCP::probe`: the next flush has to send IKCP_CMD_WASK or IKCP_CMD_WINS.
    IKCP_ASK_SEND = 1,
    IKCP_ASK_TELL = 2,

    IKCP_WND_SND = 32,
    IKCP_WND_RCV = 32,
    IKCP_MTU_DEF = 470,
    IKCP_INTERVAL = 100,
    /// Size of a segment's header in bytes.
    IKCP_OVERHEAD = 24,
    IKCP_DEADLINK = 10,
    IKCP_THRESH_INIT = 2,
    IKCP_THRESH_MIN = 2,
    IKCP_PROBE_INIT = 7000,
    IKCP_PROBE_LIMIT = 120000,
};

/// Header of a segment, with the field names of the KCP protocol.
struct KCP::Head {
    /// The command: IKCP_CMD_PUSH to IKCP_CMD_WINS.
    uint8_t cmd = 0;
    /// Number of fragments of the same message that follow this one.
    uint8_t frg = 0;
    /// Time at which the segment was sent. An acknowledgement contains the time of the acknowledged segment.
    uint32_t ts = 0;
    /// Sequence number of the segment or, in an acknowledgement, of the acknowledged segment.
    uint32_t sn = 0;

    // The remaining fields are set by `KCP::Write`, in the same way for all segments.

    /// ID of the conversation.
    uint32_t conv = 0;
    /// Free space in the sender's receive window, in segments.
    uint16_t wnd = 0;
    /// Acknowledges all segments with lower sequence numbers.
    uint32_t una = 0;
    /// Size of the data after the header in bytes.
    uint32_t len = 0;

    static Head Decode(const uint8_t* from) {
        using Wire = ConvertEndianHelper;
        Head head;
        head.conv = Wire::Read<uint32_t>(from);
        head.cmd = from[4];
        head.frg = from[5];
        head.wnd = Wire::Read<uint16_t>(from + 6);
        head.ts = Wire::Read<uint32_t>(from + 8);
        head.sn = Wire::Read<uint32_t>(from + 12);
        head.una = Wire::Read<uint32_t>(from + 16);
        head.len = Wire::Read<uint32_t>(from + 20);
        return head;
    }

    /// Writes the header as the KCP protocol defines it: IKCP_OVERHEAD bytes, with little-endian numbers.
    void Encode(uint8_t* to) const {
        using Wire = ConvertEndianHelper;
        to = Wire::Write(to, conv);
        *to++ = cmd;
        *to++ = frg;
        to = Wire::Write(to, wnd);
        to = Wire::Write(to, ts);
        to = Wire::Write(to, sn);
        to = Wire::Write(to, una);
        Wire::Write(to, len);
    }
};

}  // namespace Quillory
