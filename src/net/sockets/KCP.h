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
    /// Processes a received datagram. If `measuresPeer` is true, also updates the peer's window and the round-trip
    /// time. If `ackNoDelay` is true, sends the acknowledgements immediately, not only in the next flush. Returns 0, -1
    /// if the datagram is too short or belongs to another conversation, -2 if a segment is truncated, or -3 for an
    /// unknown command. Segments before the invalid one are still processed.
    int Input(std::span<const uint8_t> chunk, bool measuresPeer, bool ackNoDelay);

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
        /// See `Head`.
        uint32_t frg = 0, ts = 0, sn = 0;
        /// Resend timeout.
        uint32_t rto = 0;
        /// Number of times that the segment was sent.
        uint32_t xmit = 0;
        /// Time at which the segment has to be sent again.
        uint32_t resendts = 0;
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

    /// Returns the same values as `Input`. Stores the time at which the last acknowledged segment was sent in
    /// `lastSendTime`.
    int ReadSegments(std::span<const uint8_t> chunk, bool measuresPeer, std::optional<uint32_t>& lastSendTime);
    /// Removes sent segments with sequence numbers below `una`: the peer has received them all.
    void DropBefore(uint32_t una);
    /// Removes the sent segment `sn`. `ts` is the time at which it was sent.
    void Acknowledge(uint32_t sn, uint32_t ts);
    /// Stores received data, and queues an acknowledgement.
    void Store(const Head& head, std::span<const uint8_t> data);
    void QueueReceivedSegments();
    /// Updates the resend timeout after a round trip of `sample` milliseconds.
    void UpdateRto(int32_t sample);
    void GrowWindow();

    // Functions that send segments.

    /// Appends a segment to the datagram. If it doesn't fit, sends the datagram and starts a new one.
    void Write(Head head, std::span<const uint8_t> data);
    void SendDatagram();
    void WriteAcknowledgements();
    void WriteProbes(uint32_t now);
    /// While the peer's receive window is full, regularly asks for its size. Otherwise, both sides could wait forever:
    /// the peer's message about the free window may get lost.
    void ScheduleProbe(uint32_t now);
    /// Returns the maximum number of segments that may wait for an acknowledgement.
    uint32_t Window() const;
    /// Moves segments from `snd_queue` to `snd_buf`, until `window` segments are waiting for an acknowledgement.
    void FillWindow(uint32_t window);
    /// If the segment has to be sent now, schedules its next resend and returns true. Increases `fastResends` if a
    /// later segment has arrived before this one, or `timeouts` if no acknowledgement came in time.
    bool PrepareIfDue(Segment& segment, uint32_t now, int& fastResends, int& timeouts) const;
    /// Appends a data segment to the datagram, for the first time or again.
    void WriteSegment(Segment& segment, uint32_t now);
    /// Adapts the congestion window after resends. `window` is its size before this flush.
    void ShrinkWindow(uint32_t window, int fastResends, int timeouts);
    void SetCongestionWindow(uint32_t segments);

    // The following fields have the names of the KCP protocol.

    const uint32_t conv;
    /// Maximum size of a datagram, and of the data in a segment, in bytes.
    int mtu, mss;
    int reserved = 0;
    /// `kDeadLink` after a segment has been sent ten times. Not used for anything.
    uint32_t state = 0;
    static constexpr uint32_t kDeadLink = 0xFFFFFFFF;
    /// Sequence numbers: the first one that hasn't been acknowledged, the next one to send, and the next one to
    /// receive.
    uint32_t snd_una = 0, snd_nxt = 0, rcv_nxt = 0;
    /// Average round-trip time, and its average deviation.
    int32_t rx_srtt = 0, rx_rttval = 0;
    /// Resend timeout, and its minimum.
    uint32_t rx_rto, rx_minrto;
    /// Size of the send window and of the receive window.
    int snd_wnd, rcv_wnd;
    /// Free space in the peer's receive window.
    uint32_t rmt_wnd;
    /// Congestion window: how many segments the network seems to carry at a time. `incr` is the same in bytes, and
    /// grows in smaller steps.
    uint32_t cwnd = 0, incr = 0;
    /// Size up to which the congestion window grows quickly.
    uint32_t ssthresh;
    /// Window messages that the next flush has to send: IKCP_ASK_SEND, IKCP_ASK_TELL.
    uint32_t probe = 0;
    /// Time at which the peer is asked for its window, and the wait before that. 0 if its window isn't full.
    uint32_t ts_probe = 0, probe_wait = 0;
    /// Update interval, and time of the next flush.
    uint32_t interval, ts_flush;
    /// Only affects the size of the congestion window after a fast resend.
    int fastresend = 0;
    /// `nodelay` shortens the resend timeouts, `nocwnd` disables the congestion window.
    bool nodelay = false, nocwnd = false, updated = false;

    /// `snd_queue` contains segments waiting to be sent, `snd_buf` those waiting to be acknowledged. `rcv_buf` contains
    /// segments received out of order, `rcv_queue` those ready for `Recv`.
    Segments snd_queue, snd_buf, rcv_buf, rcv_queue;
    std::vector<Acknowledgement> acklist;
    std::vector<uint8_t> buffer;
    Output output;
};

}  // namespace Quillory
