#include "net/sockets/KCPHead.h"

namespace Quillory {

uint32_t KCP::Flush(bool ackOnly) {
    // Start a datagram. Its first `reserved` bytes are free for the caller.
    buffer.assign(reserved, 0);
    WriteAcknowledgements();
    if (ackOnly) {
        SendDatagram();
        return interval;
    }

    const uint32_t now = Now();
    WriteProbes(now);
    const uint32_t window = Window();
    FillWindow(window);

    // Send the segments that are new, and repeat those that were probably lost.
    int fastResends = 0, timeouts = 0;
    int32_t timeToNextResend = static_cast<int32_t>(interval);
    for (Segment& segment : snd_buf) {
        if (PrepareIfDue(segment, now, fastResends, timeouts)) WriteSegment(segment, now);
        const int32_t timeLeft = Difference(segment.resendts, now);
        if (timeLeft > 0) timeToNextResend = std::min(timeToNextResend, timeLeft);
    }
    SendDatagram();

    const bool usesCongestionWindow = !nocwnd;
    if (usesCongestionWindow) ShrinkWindow(window, fastResends, timeouts);
    return timeToNextResend;
}

void KCP::WriteSegment(Segment& segment, uint32_t now) {
    segment.ts = now;
    ++segment.xmit;
    if (segment.xmit >= IKCP_DEADLINK) state = kDeadLink;
    Write({.cmd = IKCP_CMD_PUSH, .frg = static_cast<uint8_t>(segment.frg), .ts = segment.ts, .sn = segment.sn},
          *segment.data);
}

void KCP::Write(Head head, std::span<const uint8_t> data) {
    if (buffer.size() + IKCP_OVERHEAD + data.size() > static_cast<size_t>(mtu)) SendDatagram();
    // Every header tells the peer how many more segments we can receive, and which one we expect next.
    const int freeSegments = rcv_wnd - static_cast<int>(rcv_queue.size());
    head.wnd = static_cast<uint16_t>(std::clamp(freeSegments, 0, 0xFFFF));
    head.una = rcv_nxt;
    head.conv = conv;
    head.len = static_cast<uint32_t>(data.size());

    const size_t start = buffer.size();
    buffer.resize(start + IKCP_OVERHEAD);
    head.Encode(&buffer[start]);
    buffer.insert(buffer.end(), data.begin(), data.end());
}

void KCP::SendDatagram() {
    if (buffer.size() > static_cast<size_t>(reserved)) output(buffer);
    buffer.assign(reserved, 0);
}

void KCP::WriteAcknowledgements() {
    for (const Acknowledgement& acknowledged : acklist) {
        // Skip segments before `rcv_nxt`, because every header acknowledges these anyway. Always send the last
        // acknowledgement: the peer uses its timestamp to measure the round trip.
        if (Difference(acknowledged.sn, rcv_nxt) < 0 && &acknowledged != &acklist.back()) continue;
        Write({.cmd = IKCP_CMD_ACK, .ts = acknowledged.ts, .sn = acknowledged.sn}, {});
    }
    acklist.clear();
}

void KCP::ScheduleProbe(uint32_t now) {
    const bool isPeerFull = rmt_wnd == 0;
    if (!isPeerFull) {
        ts_probe = probe_wait = 0;
    } else if (probe_wait == 0) {
        // The window has just become full. Give the peer time to free it.
        probe_wait = IKCP_PROBE_INIT;
        ts_probe = now + probe_wait;
    } else if (Difference(now, ts_probe) >= 0) {
        // Ask now, and wait longer each time.
        probe_wait = std::min<uint32_t>(probe_wait + probe_wait / 2, IKCP_PROBE_LIMIT);
        ts_probe = now + probe_wait;
        probe |= IKCP_ASK_SEND;
    }
}

void KCP::WriteProbes(uint32_t now) {
    ScheduleProbe(now);
    if (probe & IKCP_ASK_SEND) Write({.cmd = IKCP_CMD_WASK}, {});
    if (probe & IKCP_ASK_TELL) Write({.cmd = IKCP_CMD_WINS}, {});
    probe = 0;
}

uint32_t KCP::Window() const {
    const uint32_t window = std::min<uint32_t>(snd_wnd, rmt_wnd);
    return nocwnd ? window : std::min(window, cwnd);
}

void KCP::FillWindow(uint32_t window) {
    const uint32_t end = snd_una + window;
    while (!snd_queue.empty() && Difference(snd_nxt, end) < 0) {
        snd_buf.push_back(std::move(snd_queue.front()));
        snd_queue.pop_front();
        snd_buf.back().sn = snd_nxt++;
    }
}

bool KCP::PrepareIfDue(Segment& segment, uint32_t now, int& fastResends, int& timeouts) const {
    const bool wasNeverSent = segment.xmit == 0;
    if (wasNeverSent) {
        segment.rto = rx_rto;
    } else if (Difference(now, segment.resendts) >= 0) {
        // The timeout is over. Wait longer the next time.
        segment.rto += nodelay ? rx_rto / 2 : rx_rto;
        ++timeouts;
    } else if (segment.fastack > 0) {
        // At least one later segment has arrived before this one, which is therefore probably lost. Don't wait for its
        // timeout.
        segment.fastack = 0;
        segment.rto = rx_rto;
        ++fastResends;
    } else {
        return false;
    }
    segment.resendts = now + segment.rto;
    return true;
}

void KCP::ShrinkWindow(uint32_t window, int fastResends, int timeouts) {
    // `ssthresh` is the size up to which the window then grows quickly again.
    if (fastResends > 0) {
        // Later segments still arrive, so it is enough to halve the window. Adding `fastresend` is part of the
        // protocol.
        const uint32_t unacknowledged = snd_nxt - snd_una;
        ssthresh = std::max<uint32_t>(unacknowledged / 2, IKCP_THRESH_MIN);
        SetCongestionWindow(ssthresh + fastresend);
    }
    if (timeouts > 0) {
        // The network may be overloaded. Start again with a single segment.
        ssthresh = std::max<uint32_t>(window / 2, IKCP_THRESH_MIN);
        SetCongestionWindow(1);
    }
    // The window is 0 at first.
    if (cwnd < 1) SetCongestionWindow(1);
}

void KCP::SetCongestionWindow(uint32_t segments) {
    cwnd = segments;
    incr = segments * mss;
}

}  // namespace Quillory
