#include "net/sockets/KCPHead.h"

namespace Quillory {

uint32_t KCP::Flush(bool ackOnly) {
    buffer.assign(reserved, 0);
    WriteAcknowledgements();
    if (ackOnly) {
        SendDatagram();
        return interval;
    }

    const uint32_t now = Now();
    WriteProbes(now);
    const uint32_t window = Window();
    FillWindow();
    int skipped = 0, lost = 0;
    int32_t wait = static_cast<int32_t>(interval);
    for (Segment& segment : snd_buf) {
        if (IsDue(segment, now, skipped, lost)) {
            segment.ts = now;
            if (++segment.xmit >= IKCP_DEADLINK) state = 0xFFFFFFFF;
            Write({IKCP_CMD_PUSH, static_cast<uint8_t>(segment.frg), segment.ts, segment.sn}, *segment.data);
        }
        const int32_t left = Difference(segment.resendts, now);
        if (left > 0) wait = std::min(wait, left);
    }
    SendDatagram();
    if (!nocwnd) ShrinkWindow(window, skipped, lost);
    return wait;
}

void KCP::Write(Head head, std::span<const uint8_t> data) {
    if (buffer.size() + IKCP_OVERHEAD + data.size() > static_cast<size_t>(mtu)) SendDatagram();
    head.conv = conv;
    head.wnd = static_cast<uint16_t>(std::clamp(rcv_wnd - static_cast<int>(rcv_queue.size()), 0, 0xFFFF));
    head.una = rcv_nxt;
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
        Write({IKCP_CMD_ACK, 0, acknowledged.ts, acknowledged.sn}, {});
    }
    acklist.clear();
}

void KCP::ScheduleProbe(uint32_t now) {
    if (rmt_wnd != 0) {
        ts_probe = probe_wait = 0;
    } else if (probe_wait == 0) {
        probe_wait = IKCP_PROBE_INIT;
        ts_probe = now + probe_wait;
    } else if (Difference(now, ts_probe) >= 0) {
        probe_wait = std::min<uint32_t>(probe_wait + probe_wait / 2, IKCP_PROBE_LIMIT);
        ts_probe = now + probe_wait;
        probe |= IKCP_ASK_SEND;
    }
}

void KCP::WriteProbes(uint32_t now) {
    ScheduleProbe(now);
    if (probe & IKCP_ASK_SEND) Write({IKCP_CMD_WASK}, {});
    if (probe & IKCP_ASK_TELL) Write({IKCP_CMD_WINS}, {});
    probe = 0;
}

uint32_t KCP::Window() const {
    const uint32_t window = std::min<uint32_t>(snd_wnd, rmt_wnd);
    return nocwnd ? window : std::min(window, cwnd);
}

void KCP::FillWindow() {
    const uint32_t end = snd_una + Window();
    while (!snd_queue.empty() && Difference(snd_nxt, end) < 0) {
        snd_buf.push_back(std::move(snd_queue.front()));
        snd_queue.pop_front();
        snd_buf.back().sn = snd_nxt++;
    }
}

bool KCP::IsDue(Segment& segment, uint32_t now, int& skipped, int& lost) const {
    if (segment.xmit == 0) {
        segment.rto = rx_rto;
    } else if (Difference(now, segment.resendts) >= 0) {
        segment.rto += nodelay ? rx_rto / 2 : rx_rto;
        ++lost;
    } else if (segment.fastack > 0) {
        segment.fastack = 0;
        segment.rto = rx_rto;
        ++skipped;
    } else {
        return false;
    }
    segment.resendts = now + segment.rto;
    return true;
}

void KCP::ShrinkWindow(uint32_t window, int skipped, int lost) {
    if (skipped > 0) {
        ssthresh = std::max<uint32_t>((snd_nxt - snd_una) / 2, IKCP_THRESH_MIN);
        cwnd = ssthresh + fastresend;
        incr = cwnd * mss;
    }
    if (lost > 0) {
        ssthresh = std::max<uint32_t>(window / 2, IKCP_THRESH_MIN);
        cwnd = 1;
        incr = mss;
    }
    if (cwnd < 1) {
        cwnd = 1;
        incr = mss;
    }
}

}  // namespace Quillory
