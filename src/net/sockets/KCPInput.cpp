#include "net/sockets/KCPHead.h"

namespace Quillory {

int KCP::Input(std::span<const uint8_t> chunk, bool measuresPeer, bool ackNoDelay) {
    const uint32_t firstUnacknowledged = snd_una;
    std::optional<uint32_t> lastSendTime;
    const int result = ReadSegments(chunk, measuresPeer, lastSendTime);
    if (lastSendTime && measuresPeer) {
        const int32_t roundTrip = Difference(Now(), *lastSendTime);
        if (roundTrip >= 0) UpdateRto(roundTrip);
    }

    // If the peer has acknowledged more segments, the network can probably carry more at a time.
    const bool hasProgress = Difference(snd_una, firstUnacknowledged) > 0;
    const bool usesCongestionWindow = !nocwnd;
    if (usesCongestionWindow && hasProgress) GrowWindow();

    if (ackNoDelay && !acklist.empty()) Flush(/*ackOnly=*/true);
    return result;
}

// `measuresPeer` is whether to update the size of the peer's receive window.
int KCP::ReadSegments(std::span<const uint8_t> chunk, bool measuresPeer, std::optional<uint32_t>& lastSendTime) {
    constexpr int kInvalidDatagram = -1, kTruncatedSegment = -2, kUnknownCommand = -3;
    if (chunk.size() < IKCP_OVERHEAD) return kInvalidDatagram;
    while (chunk.size() >= IKCP_OVERHEAD) {
        const Head head = Head::Decode(chunk.data());
        chunk = chunk.subspan(IKCP_OVERHEAD);
        if (head.conv != conv) return kInvalidDatagram;
        if (head.len > chunk.size()) return kTruncatedSegment;
        if (head.cmd < IKCP_CMD_PUSH || head.cmd > IKCP_CMD_WINS) return kUnknownCommand;

        if (measuresPeer) rmt_wnd = head.wnd;
        DropBefore(head.una);
        if (head.cmd == IKCP_CMD_ACK) {
            Acknowledge(head.sn, head.ts);
            lastSendTime = head.ts;
        } else if (head.cmd == IKCP_CMD_PUSH) {
            Store(head, chunk.first(head.len));
        } else if (head.cmd == IKCP_CMD_WASK) {
            probe |= IKCP_ASK_TELL;
        }
        // IKCP_CMD_WINS only announces the window, which every header contains.
        chunk = chunk.subspan(head.len);
    }
    return 0;
}

void KCP::DropBefore(uint32_t una) {
    while (!snd_buf.empty() && Difference(snd_buf.front().sn, una) < 0) snd_buf.pop_front();
    snd_una = snd_buf.empty() ? snd_nxt : snd_buf.front().sn;
}

void KCP::Acknowledge(uint32_t sn, uint32_t ts) {
    if (Difference(sn, snd_una) < 0 || Difference(sn, snd_nxt) >= 0) return;
    auto segment = snd_buf.begin();
    for (; segment != snd_buf.end() && Difference(segment->sn, sn) < 0; ++segment) {
        // The acknowledged segment has overtaken this one. This doesn't count if this one was sent again later: its new
        // copy may still be on its way.
        if (Difference(segment->ts, ts) <= 0) ++segment->fastack;
    }
    if (segment != snd_buf.end() && segment->sn == sn) snd_buf.erase(segment);
    snd_una = snd_buf.empty() ? snd_nxt : snd_buf.front().sn;
}

void KCP::Store(const Head& head, std::span<const uint8_t> data) {
    // Without room for the segment, don't acknowledge it, so that the peer sends it again.
    const bool isBeyondWindow = Difference(head.sn, rcv_nxt + rcv_wnd) >= 0;
    if (isBeyondWindow) return;
    // Acknowledge a repeated segment as well: the earlier acknowledgement may have been lost.
    acklist.push_back({head.sn, head.ts});
    const bool isOld = Difference(head.sn, rcv_nxt) < 0;
    if (isOld) return;

    // Insert the segment in the order of sequence numbers, unless it is already there.
    auto position = rcv_buf.end();
    while (position != rcv_buf.begin() && Difference(std::prev(position)->sn, head.sn) > 0) --position;
    if (position != rcv_buf.begin() && std::prev(position)->sn == head.sn) return;
    Segment segment;
    segment.frg = head.frg;
    segment.sn = head.sn;
    segment.data = ByteBufferPool::Allocate(data);
    rcv_buf.insert(position, std::move(segment));
    QueueReceivedSegments();
}

void KCP::UpdateRto(int32_t sample) {
    // As in TCP, the timeout follows from the average round trip (`rx_srtt`) and its average deviation (`rx_rttval`).
    if (rx_srtt == 0) {
        rx_srtt = sample;
        rx_rttval = sample / 2;
    } else {
        const int32_t delta = sample - rx_srtt;
        // An unusually short round trip says little about the next ones. Give it a weight of 1/32 instead of 1/4.
        const int weightShift = sample < rx_srtt - rx_rttval ? 5 : 2;
        rx_rttval += (std::abs(delta) - rx_rttval) >> weightShift;
        rx_srtt = std::max(rx_srtt + (delta >> 3), 1);
    }
    const int64_t rto = rx_srtt + std::max<int64_t>(interval, 4 * static_cast<int64_t>(rx_rttval));
    rx_rto = static_cast<uint32_t>(std::clamp<int64_t>(rto, rx_minrto, IKCP_RTO_MAX));
}

// Called when the peer has acknowledged more segments. Increases the congestion window, which limits how many segments
// may be on their way at the same time.
void KCP::GrowWindow() {
    if (cwnd >= rmt_wnd) return;
    const uint32_t size = mss;
    const bool isSmall = cwnd < ssthresh;
    if (isSmall) {
        ++cwnd;
        incr += size;
    } else {
        // Grow more slowly the larger the window is. `incr` collects these small steps, in bytes, until they add up to
        // another segment.
        incr = std::max(incr, size);
        incr += size * size / incr + size / 16;
        if ((cwnd + 1) * size <= incr) ++cwnd;
    }
    // Never exceed the peer's receive window.
    if (cwnd > rmt_wnd) {
        cwnd = rmt_wnd;
        incr = rmt_wnd * size;
    }
}

}  // namespace Quillory
