#include "net/sockets/KCP.h"

#include <numeric>

#include "engine/testing/GameTest.h"
#include "net/sockets/KCPHead.h"
#include "net/testing/SimulatedLink.h"

namespace Quillory {

using ::testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

// Commands of the KCP protocol.
static_assert(IKCP_CMD_PUSH == 81 && IKCP_CMD_ACK == 82 && IKCP_CMD_WASK == 83 && IKCP_CMD_WINS == 84);
// Longest datagram, and the header of each segment in it.
static_assert(IKCP_MTU_DEF == 470 && IKCP_OVERHEAD == 24);

class KCPTest : public GameTest {
protected:
    static constexpr uint32_t kConversation = 7;
    static constexpr uint16_t kWindow = 128;

    /// Fields of a segment. See `KCP::Head`.
    struct Fields {
        uint8_t cmd = 0, frg = 0;
        uint32_t sn = 0, una = 0;
        Bytes data = {};
        uint32_t conv = kConversation, ts = 0;
        uint16_t wnd = kWindow;
    };
    /// Returns the bytes of a segment.
    static Bytes Segment(const Fields& fields) {
        Bytes bytes;
        const auto put = [&](uint64_t value, int size) {
            for (int i = 0; i < size; ++i) bytes.push_back(static_cast<uint8_t>(value >> 8 * i));
        };
        put(fields.conv, 4), put(fields.cmd, 1), put(fields.frg, 1), put(fields.wnd, 2), put(fields.ts, 4);
        put(fields.sn, 4), put(fields.una, 4), put(fields.data.size(), 4);
        bytes.insert(bytes.end(), fields.data.begin(), fields.data.end());
        return bytes;
    }
    static Bytes Join(Bytes a, const Bytes& b) {
        a.insert(a.end(), b.begin(), b.end());
        return a;
    }

    /// Passes a received datagram to `kcp`, as the socket does. Acknowledgements are sent immediately.
    int Receive(const Bytes& datagram) { return kcp.Input(datagram, /*measuresPeer=*/true, /*ackNoDelay=*/true); }
    std::vector<Bytes> TakeSent() { return std::exchange(sent, {}); }
    /// Advances the clock, and returns the datagrams that `Update` sends.
    std::vector<Bytes> Step(double seconds = 0.01) {
        clock.Advance(seconds);
        kcp.Update();
        return TakeSent();
    }
    void SetUp() override {
        kcp.NoDelay(/*nodelay=*/1, /*interval=*/10, /*resend=*/2, /*nc=*/1);
        kcp.WndSize(kWindow, kWindow);
        // The tests start at 1000 ms.
        clock.Advance(1);
    }

    std::vector<Bytes> sent;
    KCP kcp{kConversation,
            [this](std::span<const uint8_t> datagram) { sent.emplace_back(datagram.begin(), datagram.end()); }};
};

TEST_F(KCPTest, SplitsMessagesAndFillsDatagrams) {
    constexpr int kMaxData = IKCP_MTU_DEF - IKCP_OVERHEAD;
    EXPECT_EQ(kcp.Send({}), -1) << "should reject an empty message";
    EXPECT_EQ(kcp.Send(Bytes(kMaxData * 255 + 1)), -2) << "should reject more than 255 fragments";

    // The first message is one byte too long for a datagram, so it is split into two segments. `frg` is the number of
    // segments of the message that follow.
    const Bytes message(kMaxData + 1, 9);
    EXPECT_EQ(kcp.Send(message), kMaxData + 1);
    EXPECT_EQ(kcp.Send(Bytes{1, 2}), 2);
    EXPECT_EQ(kcp.WaitSnd(), 3) << "three segments should wait";
    kcp.Update();
    // The second datagram contains the rest of the first message, and the second message.
    const Bytes start = Segment({.cmd = IKCP_CMD_PUSH, .frg = 1, .sn = 0, .data = Bytes(kMaxData, 9), .ts = 1000});
    const Bytes rest = Segment({.cmd = IKCP_CMD_PUSH, .sn = 1, .data = {9}, .ts = 1000});
    const Bytes second = Segment({.cmd = IKCP_CMD_PUSH, .sn = 2, .data = {1, 2}, .ts = 1000});
    EXPECT_THAT(TakeSent(), ElementsAre(start, Join(rest, second)));
    EXPECT_THAT(Step(), ElementsAre()) << "should not send anything again yet";
}

TEST_F(KCPTest, ReceivesInOrderAndAcknowledges) {
    // Segments 0 and 1 are fragments of the first message. Segment 1 is late.
    const Bytes chunk = Join(Segment({.cmd = IKCP_CMD_PUSH, .sn = 2, .data = {3}}),
                             Segment({.cmd = IKCP_CMD_PUSH, .frg = 1, .sn = 0, .data = {1}}));
    EXPECT_EQ(Receive(chunk), 0);
    EXPECT_EQ(kcp.PeekSize(), -1) << "should wait for segment 1";
    // Segment 0 is already acknowledged by `una` = 1. It still gets an acknowledgement of its own, because it was the
    // last segment to arrive. It also takes up one place in the window until its message is read. Segment 2 doesn't
    // count before segment 1 has arrived.
    EXPECT_THAT(TakeSent(), ElementsAre(Join(Segment({.cmd = IKCP_CMD_ACK, .sn = 2, .una = 1, .wnd = kWindow - 1}),
                                             Segment({.cmd = IKCP_CMD_ACK, .sn = 0, .una = 1, .wnd = kWindow - 1}))));

    // Segment 1 arrives twice.
    const Bytes late = Segment({.cmd = IKCP_CMD_PUSH, .sn = 1, .data = {2}});
    EXPECT_EQ(Receive(late), 0);
    EXPECT_EQ(Receive(late), 0);

    // The first message has two bytes, the second one has one.
    EXPECT_EQ(kcp.PeekSize(), 2);
    Bytes target(1);
    EXPECT_EQ(kcp.Recv(target), -3) << "should not fit";
    target.resize(2);
    EXPECT_EQ(kcp.Recv(target), 2);
    EXPECT_THAT(target, ElementsAre(1, 2));
    EXPECT_EQ(kcp.Recv(target), 1);
    EXPECT_EQ(target[0], 3);
    EXPECT_EQ(kcp.Recv(target), -1) << "should have no more messages";
}

TEST_F(KCPTest, RejectsInvalidSegments) {
    EXPECT_EQ(Receive(Bytes(IKCP_OVERHEAD - 1)), -1) << "should be too short for a header";
    const Bytes valid = Segment({.cmd = IKCP_CMD_PUSH, .sn = 0, .data = {1}});
    const Bytes foreign = Segment({.cmd = IKCP_CMD_PUSH, .sn = 1, .data = {1}, .conv = kConversation + 1});
    EXPECT_EQ(Receive(Join(valid, foreign)), -1) << "should reject another conversation";
    EXPECT_EQ(kcp.PeekSize(), 1) << "should keep the valid segment before it";
    Bytes cut = Segment({.cmd = IKCP_CMD_PUSH, .sn = 1, .data = {1, 2}});
    cut.pop_back();
    EXPECT_EQ(Receive(cut), -2) << "should notice the missing byte";
    EXPECT_EQ(Receive(Segment({.cmd = IKCP_CMD_PUSH - 1})), -3) << "should reject an unknown command";
    TakeSent();
    // A segment beyond the window isn't even acknowledged. The window starts at segment 1.
    EXPECT_EQ(Receive(Segment({.cmd = IKCP_CMD_PUSH, .sn = 1 + kWindow, .data = {1}})), 0);
    EXPECT_THAT(TakeSent(), ElementsAre());
}

TEST_F(KCPTest, ResendsAfterSkippedAcknowledgementAndAfterTimeout) {
    // Send segments 0 to 2 at 1000 ms. The acknowledgements below repeat this time, and arrive 50 ms later.
    for (uint8_t i = 0; i < 3; ++i) kcp.Send(Bytes{i});
    kcp.Update();
    TakeSent();
    clock.Advance(0.05);
    // Segment 3 was never sent, so its acknowledgement changes nothing.
    Receive(Segment({.cmd = IKCP_CMD_ACK, .sn = 3, .ts = 1000}));
    EXPECT_EQ(kcp.WaitSnd(), 3);

    // The acknowledgement of segment 1 skips segment 0, which is sent again at the next step, 10 ms later.
    constexpr uint32_t kFirstResend = 1000 + 50 + 10;
    Receive(Segment({.cmd = IKCP_CMD_ACK, .sn = 1, .ts = 1000}));
    EXPECT_EQ(kcp.WaitSnd(), 2);
    EXPECT_THAT(Step(), ElementsAre(Segment({.cmd = IKCP_CMD_PUSH, .sn = 0, .data = {0}, .ts = kFirstResend})));

    // Two measured round trips of 50 ms result in a timeout of 122 ms: 50 ms, and four times the average deviation.
    // This deviation starts at half the first round trip, and shrinks by a quarter with the second one, to 18 ms.
    EXPECT_THAT(Step(0.12), ElementsAre()) << "should still wait for the acknowledgement";
    EXPECT_THAT(Step(),
                ElementsAre(Segment({.cmd = IKCP_CMD_PUSH, .sn = 0, .data = {0}, .ts = kFirstResend + 120 + 10})));

    // `una` acknowledges all three segments.
    Receive(Segment({.cmd = IKCP_CMD_WINS, .una = 3}));
    EXPECT_EQ(kcp.WaitSnd(), 0);
}

TEST_F(KCPTest, TimeoutFollowsRoundTrip) {
    constexpr int kRoundTrip = 200;
    uint32_t sn = 0;
    // The average deviation starts at half the first round trip. As all round trips are equal, it then shrinks by a
    // quarter each time.
    for (const int deviation : {100, 75, 56}) {
        // Only measures the round trip: segment `sn` hasn't been sent yet.
        Receive(Segment({.cmd = IKCP_CMD_ACK, .sn = sn, .una = sn, .ts = KCP::Now() - kRoundTrip}));
        kcp.Send(Bytes{1});
        Step();
        // Wait until the segment is sent again.
        const uint32_t start = KCP::Now();
        while (Step(0.001).empty()) {
        }
        EXPECT_NEAR(KCP::Now() - start, kRoundTrip + 4 * deviation, 10) << "the timeout";
        // Acknowledge the segment without measuring a round trip.
        Receive(Segment({.cmd = IKCP_CMD_WINS, .una = ++sn}));
    }
}

TEST_F(KCPTest, ProbesClosedWindowAndAnnouncesOpenOne) {
    // The peer's window is full. It is asked for its window after IKCP_PROBE_INIT, which is 7 seconds.
    Receive(Segment({.cmd = IKCP_CMD_WINS, .wnd = 0}));
    kcp.Send(Bytes{1});
    EXPECT_THAT(Step(), ElementsAre()) << "should keep the message";
    EXPECT_THAT(Step(6.9), ElementsAre());
    EXPECT_THAT(Step(0.2), ElementsAre(Segment({.cmd = IKCP_CMD_WASK})));

    // The peer has room again, and asks for our window. It receives the answer and the waiting message.
    Receive(Segment({.cmd = IKCP_CMD_WASK}));
    const auto answer = Step();
    EXPECT_THAT(answer, ElementsAre(Join(Segment({.cmd = IKCP_CMD_WINS}),
                                         Segment({.cmd = IKCP_CMD_PUSH, .data = {1}, .ts = KCP::Now()}))));

    // Fill our own window, then make room for one segment. This is announced without a request.
    for (uint32_t i = 0; i < kWindow; ++i) Receive(Segment({.cmd = IKCP_CMD_PUSH, .sn = i, .una = 1, .data = {1}}));
    TakeSent();
    Bytes target(1);
    kcp.Recv(target);
    EXPECT_THAT(Step(), ElementsAre(Segment({.cmd = IKCP_CMD_WINS, .una = kWindow, .wnd = 1})));
}

TEST_F(KCPTest, DetectsMessageThatCanNeverComplete) {
    // The message has one fragment more than the window has room for.
    for (uint32_t i = 0; i < kWindow - 1; ++i) {
        const auto following = static_cast<uint8_t>(kWindow - i);
        Receive(Segment({.cmd = IKCP_CMD_PUSH, .frg = following, .sn = i, .data = {1}}));
    }
    EXPECT_FALSE(kcp.IsStuck());
    Receive(Segment({.cmd = IKCP_CMD_PUSH, .frg = 1, .sn = kWindow - 1, .data = {1}}));
    EXPECT_TRUE(kcp.IsStuck());
}

/// Two peers on an unreliable link. The parameter says whether the sender uses a congestion window.
class KCPLinkTest : public GameTest, public ::testing::WithParamInterface<bool> {
protected:
    static constexpr uint32_t kConversation = 9;
    static constexpr int kMessages = 500;
    static constexpr SimulatedLink::Faults kFaults{.delay = 0.03, .loss = 0.1, .duplicated = 0.1, .late = 0.1};

    void SetUp() override {
        const bool usesCongestionWindow = GetParam();
        if (usesCongestionWindow) return;
        sender.NoDelay(/*nodelay=*/1, /*interval=*/10, /*resend=*/2, /*nc=*/1);
        sender.WndSize(128, 128);
    }
    /// Returns the message with this number. The messages have different lengths and contents.
    static Bytes Message(int number) {
        Bytes message(1 + number * 7 % 2000);
        std::iota(message.begin(), message.end(), static_cast<uint8_t>(number));
        return message;
    }

    /// Sends the next messages, as many as fit into the sender's window.
    void SendMessages() {
        for (; sent < kMessages && sender.WaitSnd() < sender.SndWnd(); ++sent) sender.Send(Message(sent));
    }
    void DeliverDatagrams() {
        const auto deliver = [](SimulatedLink& link, KCP& target) {
            link.Deliver([&](std::span<const uint8_t> datagram) {
                EXPECT_EQ(target.Input(datagram, /*measuresPeer=*/true, /*ackNoDelay=*/true), 0);
            });
        };
        deliver(there, receiver);
        deliver(back, sender);
    }
    /// Checks that the next messages arrive in the order in which they were sent.
    void ReceiveNextMessagesInOrder() {
        Bytes target(5000);
        for (int size = receiver.Recv(target); size >= 0; size = receiver.Recv(target)) {
            ASSERT_EQ(Bytes(target.begin(), target.begin() + size), Message(received));
            ++received;
        }
    }

    SimulatedLink there{kFaults, /*seed=*/1}, back{kFaults, /*seed=*/2};
    KCP sender{kConversation, [this](std::span<const uint8_t> datagram) { there.Send(datagram); }};
    KCP receiver{kConversation, [this](std::span<const uint8_t> datagram) { back.Send(datagram); }};
    int sent = 0, received = 0;
};

TEST_P(KCPLinkTest, DeliversEverythingOnceAndInOrder) {
    constexpr int kMaxSteps = 60'000;
    for (int step = 0; received < kMessages && step < kMaxSteps; ++step) {
        clock.Advance(0.01);
        SendMessages();
        DeliverDatagrams();
        ASSERT_NO_FATAL_FAILURE(ReceiveNextMessagesInOrder());
        sender.Update();
        receiver.Update();
    }
    EXPECT_EQ(received, kMessages);
}

INSTANTIATE_TEST_SUITE_P(CongestionWindow, KCPLinkTest, ::testing::Bool());

}  // namespace Quillory
