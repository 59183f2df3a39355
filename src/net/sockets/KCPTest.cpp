#include "net/sockets/KCP.h"

#include <numeric>

#include "engine/testing/GameTest.h"
#include "net/testing/SimulatedLink.h"

namespace Quillory {

using ::testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

class KCPTest : public GameTest {
protected:
    /// Returns the bytes of a segment.
    static Bytes Segment(uint8_t cmd, uint8_t frg, uint32_t sn, uint32_t una = 0, Bytes data = {}, uint32_t conv = 7,
                         uint32_t ts = 0, uint16_t wnd = 128) {
        Bytes bytes;
        const auto put = [&](uint64_t value, int size) {
            for (int i = 0; i < size; ++i) bytes.push_back(static_cast<uint8_t>(value >> 8 * i));
        };
        put(conv, 4), put(cmd, 1), put(frg, 1), put(wnd, 2), put(ts, 4), put(sn, 4), put(una, 4), put(data.size(), 4);
        bytes.insert(bytes.end(), data.begin(), data.end());
        return bytes;
    }
    static Bytes Join(Bytes a, const Bytes& b) {
        a.insert(a.end(), b.begin(), b.end());
        return a;
    }

    std::vector<Bytes> TakeSent() { return std::exchange(sent, {}); }
    /// Advances the clock, and returns the datagrams that `Update` sends.
    std::vector<Bytes> Step(double seconds = 0.01) {
        clock.Advance(seconds);
        kcp.Update();
        return TakeSent();
    }
    void SetUp() override {
        kcp.NoDelay(1, 10, 2, 1);
        kcp.WndSize(128, 128);
        clock.Advance(1);
    }

    std::vector<Bytes> sent;
    KCP kcp{7, [this](std::span<const uint8_t> datagram) { sent.emplace_back(datagram.begin(), datagram.end()); }};
};

TEST_F(KCPTest, SplitsMessagesAndFillsDatagrams) {
    EXPECT_EQ(kcp.Send({}), -1);
    EXPECT_EQ(kcp.Send(Bytes(446 * 255 + 1)), -2);
    const Bytes message(447, 9);
    EXPECT_EQ(kcp.Send(message), 447);
    EXPECT_EQ(kcp.Send(Bytes{1, 2}), 2);
    EXPECT_EQ(kcp.WaitSnd(), 3);
    kcp.Update();
    EXPECT_THAT(TakeSent(),
                ElementsAre(Segment(81, 1, 0, 0, Bytes(446, 9), 7, 1000),
                            Join(Segment(81, 0, 1, 0, {9}, 7, 1000), Segment(81, 0, 2, 0, {1, 2}, 7, 1000))));
    EXPECT_THAT(Step(), ElementsAre());
}

TEST_F(KCPTest, ReceivesInOrderAndAcknowledges) {
    const Bytes chunk = Join(Segment(81, 0, 2, 0, {3}), Segment(81, 1, 0, 0, {1}));
    EXPECT_EQ(kcp.Input(chunk, true, true), 0);
    EXPECT_EQ(kcp.PeekSize(), -1);
    // Segment 0 is already acknowledged by `una` = 1. It still gets an acknowledgement of its own, because it was the
    // last segment to arrive.
    EXPECT_THAT(TakeSent(),
                ElementsAre(Join(Segment(82, 0, 2, 1, {}, 7, 0, 127), Segment(82, 0, 0, 1, {}, 7, 0, 127))));

    EXPECT_EQ(kcp.Input(Segment(81, 0, 1, 0, {2}), true, true), 0);
    EXPECT_EQ(kcp.Input(Segment(81, 0, 1, 0, {2}), true, true), 0);
    Bytes target(1);
    EXPECT_EQ(kcp.PeekSize(), 2);
    EXPECT_EQ(kcp.Recv(target), -3);
    target.resize(2);
    EXPECT_EQ(kcp.Recv(target), 2);
    EXPECT_THAT(target, ElementsAre(1, 2));
    EXPECT_EQ(kcp.Recv(target), 1);
    EXPECT_EQ(target[0], 3);
    EXPECT_EQ(kcp.Recv(target), -1);
}

TEST_F(KCPTest, RejectsInvalidSegments) {
    EXPECT_EQ(kcp.Input(Bytes(23), true, true), -1);
    EXPECT_EQ(kcp.Input(Join(Segment(81, 0, 0, 0, {1}), Segment(81, 0, 1, 0, {1}, 8)), true, true), -1);
    EXPECT_EQ(kcp.PeekSize(), 1);
    Bytes cut = Segment(81, 0, 1, 0, {1, 2});
    cut.pop_back();
    EXPECT_EQ(kcp.Input(cut, true, true), -2);
    EXPECT_EQ(kcp.Input(Segment(80, 0, 0), true, true), -3);
    TakeSent();
    // A segment beyond the window isn't even acknowledged.
    EXPECT_EQ(kcp.Input(Segment(81, 0, 129, 0, {1}), true, true), 0);
    EXPECT_THAT(TakeSent(), ElementsAre());
}

TEST_F(KCPTest, ResendsAfterSkippedAcknowledgementAndAfterTimeout) {
    for (uint8_t i = 0; i < 3; ++i) kcp.Send(Bytes{i});
    kcp.Update();
    TakeSent();
    clock.Advance(0.05);
    // This segment was never sent, so its acknowledgement changes nothing.
    kcp.Input(Segment(82, 0, 3, 0, {}, 7, 1000), true, true);
    EXPECT_EQ(kcp.WaitSnd(), 3);
    kcp.Input(Segment(82, 0, 1, 0, {}, 7, 1000), true, true);
    EXPECT_EQ(kcp.WaitSnd(), 2);
    EXPECT_THAT(Step(), ElementsAre(Segment(81, 0, 0, 0, {0}, 7, 1060)));
    // Two measured round trips of 50 ms result in a timeout of 122 ms.
    EXPECT_THAT(Step(0.12), ElementsAre());
    EXPECT_THAT(Step(), ElementsAre(Segment(81, 0, 0, 0, {0}, 7, 1190)));
    kcp.Input(Segment(84, 0, 0, 3), true, true);
    EXPECT_EQ(kcp.WaitSnd(), 0);
}

TEST_F(KCPTest, TimeoutFollowsRoundTrip) {
    uint32_t sn = 0;
    for (const int expected : {600, 500, 424}) {
        kcp.Input(Segment(82, 0, sn, sn, {}, 7, KCP::Now() - 200), true, true);
        kcp.Send(Bytes{1});
        Step();
        const uint32_t start = KCP::Now();
        while (Step(0.001).empty()) {
        }
        EXPECT_NEAR(KCP::Now() - start, expected, 10);
        kcp.Input(Segment(84, 0, 0, ++sn), true, true);
    }
}

TEST_F(KCPTest, ProbesClosedWindowAndAnnouncesOpenOne) {
    kcp.Input(Segment(84, 0, 0, 0, {}, 7, 0, 0), true, true);
    kcp.Send(Bytes{1});
    EXPECT_THAT(Step(), ElementsAre());
    EXPECT_THAT(Step(6.9), ElementsAre());
    EXPECT_THAT(Step(0.2), ElementsAre(Segment(83, 0, 0)));
    kcp.Input(Segment(83, 0, 0), true, true);
    const auto answer = Step();
    EXPECT_THAT(answer, ElementsAre(Join(Segment(84, 0, 0), Segment(81, 0, 0, 0, {1}, 7, KCP::Now()))));

    for (uint32_t i = 0; i < 128; ++i) kcp.Input(Segment(81, 0, i, 1, {1}), true, true);
    TakeSent();
    Bytes target(1);
    kcp.Recv(target);
    EXPECT_THAT(Step(), ElementsAre(Segment(84, 0, 0, 128, {}, 7, 0, 1)));
}

TEST_F(KCPTest, DetectsMessageThatCanNeverComplete) {
    for (uint32_t i = 0; i < 127; ++i) kcp.Input(Segment(81, static_cast<uint8_t>(128 - i), i, 0, {1}), true, true);
    EXPECT_FALSE(kcp.IsStuck());
    kcp.Input(Segment(81, 1, 127, 0, {1}), true, true);
    EXPECT_TRUE(kcp.IsStuck());
}

/// Two peers on an unreliable link, with and without a congestion window.
class KCPLinkTest : public GameTest, public ::testing::WithParamInterface<bool> {};

TEST_P(KCPLinkTest, DeliversEverythingOnceAndInOrder) {
    const SimulatedLink::Faults rule{.delay = 0.03, .loss = 0.1, .duplicated = 0.1, .late = 0.1};
    SimulatedLink there(rule, 1), back(rule, 2);
    KCP sender(9, [&](std::span<const uint8_t> datagram) { there.Send(datagram); });
    KCP receiver(9, [&](std::span<const uint8_t> datagram) { back.Send(datagram); });
    if (!GetParam()) sender.NoDelay(1, 10, 2, 1), sender.WndSize(128, 128);
    int sent = 0, received = 0;
    Bytes target(5000);
    for (int step = 0; received < 500 && step < 60000; ++step) {
        clock.Advance(0.01);
        while (sent < 500 && sender.WaitSnd() < sender.SndWnd()) {
            Bytes message(1 + sent * 7 % 2000);
            std::iota(message.begin(), message.end(), static_cast<uint8_t>(sent++));
            sender.Send(message);
        }
        there.Deliver([&](std::span<const uint8_t> datagram) { EXPECT_EQ(receiver.Input(datagram, true, true), 0); });
        back.Deliver([&](std::span<const uint8_t> datagram) { EXPECT_EQ(sender.Input(datagram, true, true), 0); });
        for (int size; (size = receiver.Recv(target)) >= 0; ++received) {
            ASSERT_EQ(size, 1 + received * 7 % 2000);
            ASSERT_EQ(target[size - 1], static_cast<uint8_t>(received + size - 1));
        }
        sender.Update();
        receiver.Update();
    }
    EXPECT_EQ(received, 500);
}

INSTANTIATE_TEST_SUITE_P(CongestionWindow, KCPLinkTest, ::testing::Bool());

}  // namespace Quillory
