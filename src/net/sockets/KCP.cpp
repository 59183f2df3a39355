#include "net/sockets/KCP.h"

#include "engine/base/Clock.h"
#include "net/sockets/KCPHead.h"

namespace Quillory {

/// If the next flush is this many milliseconds late or early, the clock must have jumped.
static constexpr int32_t kClockJump = 10'000;

KCP::KCP(uint32_t conv_, Output output_)
    : conv(conv_),
      mtu(IKCP_MTU_DEF),
      mss(IKCP_MTU_DEF - IKCP_OVERHEAD),
      rx_rto(IKCP_RTO_DEF),
      rx_minrto(IKCP_RTO_MIN),
      snd_wnd(IKCP_WND_SND),
      rcv_wnd(IKCP_WND_RCV),
      rmt_wnd(IKCP_WND_RCV),
      ssthresh(IKCP_THRESH_INIT),
      interval(IKCP_INTERVAL),
      ts_flush(IKCP_INTERVAL),
      output(std::move(output_)) {}

uint32_t KCP::Now() {
    return static_cast<uint32_t>(static_cast<int64_t>(Clock::Current().Steady() * 1000));
}

int KCP::NoDelay(int nodelay_, int interval_, int resend, int nc) {
    if (nodelay_ > 0) {
        nodelay = true;
        rx_minrto = IKCP_RTO_NDL;
    }
    if (interval_ >= 0) interval = std::clamp(interval_, 10, 5000);
    if (resend >= 0) fastresend = resend;
    if (nc >= 0) nocwnd = nc == 1;
    return 0;
}

int KCP::WndSize(int send, int receive) {
    if (send > 0) snd_wnd = send;
    if (receive > 0) rcv_wnd = receive;
    return 0;
}

int KCP::SetMtu(int mtu_) {
    if (mtu_ < 50 || reserved >= mtu_ - IKCP_OVERHEAD) return -1;
    mtu = mtu_;
    mss = mtu - IKCP_OVERHEAD - reserved;
    return 0;
}

int KCP::ReserveBytes(int count) {
    if (count < 0 || count >= mtu - IKCP_OVERHEAD) return -1;
    reserved = count;
    mss = mtu - IKCP_OVERHEAD - reserved;
    return 0;
}

int KCP::Send(std::span<const uint8_t> message) {
    if (message.empty()) return -1;
    const size_t fragments = (message.size() + mss - 1) / mss;
    constexpr size_t kMaxFragments = 255;
    if (fragments > kMaxFragments) return -2;
    for (size_t i = 0; i < fragments; ++i) {
        const auto data = message.subspan(i * mss, std::min<size_t>(mss, message.size() - i * mss));
        Segment& segment = snd_queue.emplace_back();
        // The number of fragments that follow this one.
        segment.frg = static_cast<uint32_t>(fragments - 1 - i);
        segment.data = ByteBufferPool::Allocate(data);
    }
    return static_cast<int>(message.size());
}

int KCP::PeekSize() const {
    // `frg` is the number of fragments that follow the first one.
    const bool isComplete = !rcv_queue.empty() && rcv_queue.size() > rcv_queue.front().frg;
    if (!isComplete) return -1;
    int size = 0;
    for (uint32_t i = 0; i <= rcv_queue.front().frg; ++i) size += static_cast<int>(rcv_queue[i].data->size());
    return size;
}

int KCP::Recv(std::span<uint8_t> target) {
    if (rcv_queue.empty()) return -1;
    const int size = PeekSize();
    if (size < 0) return -2;
    if (size > static_cast<int>(target.size())) return -3;

    const bool wasFull = static_cast<int>(rcv_queue.size()) >= rcv_wnd;
    uint8_t* to = target.data();
    // `frg` is the number of fragments that follow the first one.
    const uint32_t fragments = rcv_queue.front().frg + 1;
    for (uint32_t i = 0; i < fragments; ++i) {
        const std::vector<uint8_t>& data = *rcv_queue.front().data;
        to = std::copy(data.begin(), data.end(), to);
        rcv_queue.pop_front();
    }
    QueueReceivedSegments();
    // Tell the peer that there is room again: it may have stopped sending because the window was full.
    if (wasFull && static_cast<int>(rcv_queue.size()) < rcv_wnd) probe |= IKCP_ASK_TELL;
    return size;
}

void KCP::QueueReceivedSegments() {
    while (!rcv_buf.empty() && rcv_buf.front().sn == rcv_nxt && static_cast<int>(rcv_queue.size()) < rcv_wnd) {
        rcv_queue.push_back(std::move(rcv_buf.front()));
        rcv_buf.pop_front();
        ++rcv_nxt;
    }
}

void KCP::Update() {
    const uint32_t now = Now();
    if (!updated) {
        updated = true;
        ts_flush = now;
    }

    // If the clock has jumped, flush now.
    int32_t late = Difference(now, ts_flush);
    if (late >= kClockJump || late < -kClockJump) {
        ts_flush = now;
        late = 0;
    }
    if (late < 0) return;

    // Schedule the next flush. If this one is late by a whole interval, don't catch up.
    ts_flush += interval;
    if (Difference(now, ts_flush) >= 0) ts_flush = now + interval;
    Flush(/*ackOnly=*/false);
}

uint32_t KCP::Check() const {
    const uint32_t now = Now();
    const int32_t timeToFlush = Difference(ts_flush, now);
    const bool isFlushDue = timeToFlush <= 0 || timeToFlush > kClockJump;
    if (!updated || isFlushDue) return now;

    // Wait until the next flush, or until the first segment has to be sent again.
    int32_t wait = std::min(timeToFlush, static_cast<int32_t>(interval));
    for (const Segment& segment : snd_buf) {
        const int32_t timeToResend = Difference(segment.resendts, now);
        if (timeToResend <= 0) return now;
        wait = std::min(wait, timeToResend);
    }
    return now + wait;
}

}  // namespace Quillory
