#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <span>
#include <vector>

#include "engine/base/Delegate.h"
#include "net/sockets/ByteBufferPool.h"

namespace Quillory {

/// One conversation of the KCP protocol, a reliable transport over datagrams. Messages arrive complete and in order.
/// Times are in milliseconds, window sizes in segments.
class KCP {
public:
    /// Called to send a datagram.
    using Output = Delegate<void(std::span<const uint8_t>)>;

    KCP(uint32_t conv_, Output output_);

    /// Queues a message. Returns its size in bytes, -1 if it is empty, or -2 if it needs more than 255 fragments.
    int Send(std::span<const uint8_t> message);
    /// Returns the size of the next complete message in bytes, or -1 if there is none.
    int PeekSize() const;
    /// Copies the next message to `target`, and returns its size in bytes. Returns -1 if there is none, -2 if it is
    /// incomplete, or -3 if it doesn't fit.
    int Recv(std::span<uint8_t> target);
    /// Processes a received datagram. If `regular` is false, doesn't update the peer's window and the round-trip time.
    /// Returns 0, -1 if the datagram is too short or belongs to another conversation, -2 if a segment is truncated, or
    /// -3 for an unknown command. Segments before the invalid one are still processed.
    int Input(std::span<const uint8_t> chunk, bool regular, bool ackNoDelay);

    /// Calls `Flush` if the update interval has passed since the last time.
    void Update();
    /// Returns the time at which `Update` has to be called next.
    uint32_t Check() const;
    /// Sends all acknowledgements and, unless `ackOnly` is true, all segments that are due. Returns the milliseconds
    /// until the next segment has to be sent again, at most the update interval.
    uint32_t Flush(bool ackOnly);
    static uint32_t Now();

    int NoDelay(int nodelay_, int interval_, int resend, int nc);
    int WndSize(int send, int receive);
    int SetMtu(int mtu_);
    /// Leaves `count` bytes free at the start of every datagram.
    int ReserveBytes(int count);

    int WaitSnd() const { return static_cast<int>(snd_buf.size() + snd_queue.size()); }
    int SndWnd() const { return snd_wnd; }
    int RcvWnd() const { return rcv_wnd; }
    /// Maximum number of data bytes per segment.
    int Mss() const { return mss; }
    /// Whether an incomplete message has filled the receive window, so that the rest can never arrive.
    bool IsStuck() const { return static_cast<int>(rcv_queue.size()) >= rcv_wnd && PeekSize() < 0; }

private:
    struct Segment {
        uint32_t frg = 0, ts = 0, sn = 0;
        uint32_t rto = 0, xmit = 0, resendts = 0;
        /// Number of times that a later segment was acknowledged before this one.
        uint32_t fastack = 0;
        ByteBufferPool::Lease data;
    };
    using Segments = std::deque<Segment>;
    struct Head;
    struct Acknowledgement {
        uint32_t sn, ts;
    };

    /// Returns a - b, even if the counter or clock has wrapped around in between.
    static int32_t Difference(uint32_t a, uint32_t b) { return static_cast<int32_t>(a - b); }

    // Functions that process received segments.
    int ReadSegments(std::span<const uint8_t> chunk, bool regular, std::optional<uint32_t>& latest);
    void DropBefore(uint32_t una);
    void Acknowledge(uint32_t sn, uint32_t ts);
    void Store(const Head& head, std::span<const uint8_t> data);
    void QueueReceivedSegments();
    void UpdateRto(int32_t sample);
    void GrowWindow();

    // Functions that send segments.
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
    /// Set to 0xFFFFFFFF after a segment has been sent ten times. Not used for anything.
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

    /// `snd_queue` contains segments waiting to be sent, `snd_buf` those waiting to be acknowledged. `rcv_buf` contains
    /// segments received out of order, `rcv_queue` those ready for `Recv`.
    Segments snd_queue, snd_buf, rcv_buf, rcv_queue;
    std::vector<Acknowledgement> acklist;
    std::vector<uint8_t> buffer;
    Output output;
};

}  // namespace Quillory
