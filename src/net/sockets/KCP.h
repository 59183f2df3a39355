#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <span>
#include <vector>

#include "engine/base/Delegate.h"
#include "net/sockets/ByteBufferPool.h"

namespace Quillory {

/// One conversation of a reliable transport over datagrams: numbered segments, acknowledgements, resends. Messages go
/// in whole and come out whole and in order. Times are milliseconds, windows count segments.
class KCP {
public:
    /// Sends one datagram.
    using Output = Delegate<void(std::span<const uint8_t>)>;

    KCP(uint32_t conv_, Output output_);

    /// Queues one message. Gives its size in bytes; -1 for an empty one, -2 for one of more than 255 fragments.
    int Send(std::span<const uint8_t> message);
    /// The size of the next whole message in bytes, or -1.
    int PeekSize() const;
    /// Takes the next message and gives its size in bytes; -1 when nothing has come, -2 when it is not whole yet, -3
    /// when it is larger than the target.
    int Recv(std::span<uint8_t> target);
    /// Takes received segments; only `regular` ones tell the peer's window and the round trip. -1 for too few bytes or
    /// a foreign conversation, -2 for a segment that runs past the end, -3 for an unknown command; the segments before
    /// it stay taken.
    int Input(std::span<const uint8_t> chunk, bool regular, bool ackNoDelay);

    /// Sends what is due.
    void Update();
    /// The time at which `Update` is next due.
    uint32_t Check() const;
    /// Sends now. Gives the milliseconds until the next resend, at most the interval.
    uint32_t Flush(bool ackOnly);
    static uint32_t Now();

    int NoDelay(int nodelay_, int interval_, int resend, int nc);
    int WndSize(int send, int receive);
    int SetMtu(int mtu_);
    /// Leaves that many bytes free at the start of every datagram.
    int ReserveBytes(int count);

    int WaitSnd() const { return static_cast<int>(snd_buf.size() + snd_queue.size()); }
    int SndWnd() const { return snd_wnd; }
    int RcvWnd() const { return rcv_wnd; }
    /// The most data that one segment takes, in bytes.
    int Mss() const { return mss; }
    /// Whether a full window waits for the rest of one message, which then can never come.
    bool Stuck() const { return static_cast<int>(rcv_queue.size()) >= rcv_wnd && PeekSize() < 0; }

private:
    struct Segment {
        uint32_t frg = 0, ts = 0, sn = 0;
        uint32_t rto = 0, xmit = 0, resendts = 0;
        /// How often a later segment was acknowledged since it was sent.
        uint32_t fastack = 0;
        ByteBufferPool::Lease data;
    };
    using Segments = std::deque<Segment>;
    struct Head;
    struct Acknowledgement {
        uint32_t sn, ts;
    };

    /// Counters and times wrap round: how far a lies behind b, negative when it lies before.
    static int32_t Difference(uint32_t a, uint32_t b) { return static_cast<int32_t>(a - b); }

    // Receiving
    int Take(std::span<const uint8_t> chunk, bool regular, std::optional<uint32_t>& latest);
    void DropBefore(uint32_t una);
    void Acknowledge(uint32_t sn, uint32_t ts);
    void Store(const Head& head, std::span<const uint8_t> data);
    void MoveInOrder();
    void UpdateRto(int32_t sample);
    void GrowWindow();

    // Sending
    void Write(Head head, std::span<const uint8_t> data);
    void SendDatagram();
    void WriteAcknowledgements();
    void WriteProbes(uint32_t now);
    void ScheduleProbe(uint32_t now);
    uint32_t Window() const;
    void FillWindow();
    bool IsDue(Segment& segment, uint32_t now, int& skipped, int& lost) const;
    void ShrinkWindow(uint32_t window, int skipped, int lost);

    const uint32_t conv;
    int mtu, mss;
    int reserved = 0;
    /// A mark that is only recorded: all bits are set once a segment has been sent ten times.
    uint32_t state = 0;
    uint32_t snd_una = 0, snd_nxt = 0, rcv_nxt = 0;
    int32_t rx_srtt = 0, rx_rttval = 0;
    uint32_t rx_rto, rx_minrto;
    int snd_wnd, rcv_wnd;
    uint32_t rmt_wnd, cwnd = 0, incr = 0, ssthresh;
    uint32_t probe = 0, ts_probe = 0, probe_wait = 0;
    uint32_t interval, ts_flush;
    int fastresend = 0;
    bool nodelay = false, nocwnd = false, updated = false;

    /// Segments that wait to be sent; sent and not acknowledged; received out of order; ready for `Recv`.
    Segments snd_queue, snd_buf, rcv_buf, rcv_queue;
    std::vector<Acknowledgement> acklist;
    std::vector<uint8_t> buffer;
    Output output;
};

}  // namespace Quillory
