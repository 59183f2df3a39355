#include "engine/testing/GameTest.h"
#include "net/sockets/TcpSocket.h"
#include "net/sockets/UdpSocket.h"
#include "net/testing/PeerKcpLink.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

/// Connects each type of socket to a local peer. The tests send plain bytes, without message headers or encryption.
class SocketTest : public GameTest, public ::testing::WithParamInterface<bool> {
protected:
    SocketTest() {
        MakeLink();
        const auto handler = ISocket::EventHandler::Bind<&SocketTest::Hear>(this);
        if (Udp()) socket = std::make_unique<UdpSocket>(handler);
        if (!Udp()) socket = std::make_unique<TcpSocket>(handler);
    }
    void MakeLink() {
        if (Udp()) link = std::make_unique<PeerKcpLink>();
        if (!Udp()) link = std::make_unique<PeerTcpLink>();
    }
    void TearDown() override {
        socket.reset();
        GameTest::TearDown();
    }
    static bool Udp() { return GetParam(); }

    void Hear(NetClientEvent event, std::span<const uint8_t> bytes, std::string_view) {
        if (event == NetClientEvent::RcvMsgEvent) return void(received.append(bytes.begin(), bytes.end()));
        events.push_back(event);
    }

    /// Lets both ends send and receive, every 10 ms.
    void Step() {
        clock.Advance(0.01);
        if (link) link->Poll(clock.Steady());
        socket->Update(room);
    }
    bool Until(auto&& condition) {
        return StepUntil([this] { Step(); }, condition);
    }
    void Connect() {
        socket->Connect("127.0.0.1", link->port);
        // The peer may notice the connection later than the client.
        ASSERT_TRUE(Until([&] { return !events.empty() && (Udp() || static_cast<PeerTcpLink&>(*link).Connected()); }));
        ASSERT_THAT(std::exchange(events, {}), ElementsAre(NetClientEvent::ConnectedEvent));
    }
    static std::span<const uint8_t> Bytes(const std::string& text) {
        return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
    }

    /// The peer's end of the connection.
    std::unique_ptr<PeerLink> link;
    std::unique_ptr<ISocket> socket;
    /// What the socket has reported: events, and the bytes that it has received.
    std::vector<NetClientEvent> events;
    std::string received;
    /// Maximum number of bytes that the socket may report in one step.
    int room = 100000;
};

TEST_P(SocketTest, TransfersBytesBothWays) {
    Connect();
    // Both ends send the same data, in parts of growing length.
    std::string sent, arrived;
    for (int i = 1; i < 60; ++i) {
        const std::string part(i * 37, static_cast<char>(i));
        ASSERT_TRUE(Until([&] { return socket->RoomFor(part.size()) == SocketRoom::Now; }));
        socket->Send(Bytes(part));
        sent += part;
        link->Send(part);
    }
    EXPECT_TRUE(
        Until([&] { return (arrived += link->Take()).size() >= sent.size() && received.size() >= sent.size(); }));
    EXPECT_EQ(arrived, sent);
    EXPECT_EQ(received, sent);
    socket->Close();
    socket->Close();
    EXPECT_THAT(events, ElementsAre(NetClientEvent::DisconnectEvent)) << "should only report the first call";
}

TEST_P(SocketTest, ReceivesOnlyAsMuchAsFits) {
    Connect();
    room = 100;
    const std::string message(50000, 'x');
    link->Send(message);
    size_t before = 0;
    EXPECT_TRUE(Until([&] {
        EXPECT_LE(received.size() - before, static_cast<size_t>(room));
        before = received.size();
        return received.size() == message.size();
    }));
    room = 0;
    link->Send("more");
    for (int i = 0; i < 100; ++i) Step();
    EXPECT_EQ(received.size(), message.size()) << "should not report anything without room";
}

TEST_P(SocketTest, ReportsLostPeerOnceAndReconnects) {
    Connect();
    link.reset();
    // With UDP, the client only notices a missing peer when it sends something.
    if (Udp()) socket->Send(Bytes("x"));
    EXPECT_TRUE(Until([&] { return !events.empty(); }));
    EXPECT_THAT(std::exchange(events, {}), ElementsAre(NetClientEvent::DisconnectEvent));
    MakeLink();
    Connect();
}

TEST_P(SocketTest, IgnoresEventsOfPreviousConnection) {
    for (const bool wasConnected : {false, true}) {
        // Nobody listens on port 1.
        if (wasConnected) Connect();
        else socket->Connect("127.0.0.1", 1);
        // Close before the connection can fail, deliver data or be closed by the peer. None of this may be reported
        // later.
        socket->Send(Bytes("x"));
        link->Send("old");
        socket->Close();
        events.clear();

        MakeLink();
        Connect();
        for (int i = 0; i < 20; ++i) Step();
        EXPECT_THAT(events, IsEmpty());
        EXPECT_EQ(received, "");
        TakeErrors();
        socket->Close();
        events.clear();
    }
}

TEST_P(SocketTest, ReportsLastDataOfLostPeer) {
    // Data arrives, but the client has no room for it yet.
    Connect();
    room = 0;
    const std::string lastData(20000, 'x');
    link->Send(lastData);
    // With UDP, all datagrams have already reached the client's system.
    ASSERT_TRUE(Until([&] { return Udp() || static_cast<PeerTcpLink&>(*link).Delivered(); }));

    // The peer disappears. From now on, the client reads 100 bytes in each step.
    room = 100;
    link->Kill();
    // Sending fails now, but not at the first attempt: the system only notices then that the peer is missing. The data
    // that arrived before must still be reported.
    for (int attempt = 0; attempt < 3; ++attempt) {
        socket->Send(Bytes(std::string(57000, 'y')));
        Step();
    }
    EXPECT_TRUE(Until([&] { return !events.empty(); }));
    EXPECT_EQ(received, lastData);
    TakeErrors();
}

TEST_P(SocketTest, ReportsFailedConnect) {
    const int port = link->port;
    link.reset();
    socket->Connect("127.0.0.1", port);
    EXPECT_TRUE(Until([&] { return !events.empty(); }));
    EXPECT_THAT(events, ElementsAre(NetClientEvent::DisconnectEvent));
}

INSTANTIATE_TEST_SUITE_P(Kinds, SocketTest, ::testing::Bool(),
                         [](const auto& info) { return info.param ? "Udp" : "Tcp"; });

class TcpSocketTest : public SocketTest {};
INSTANTIATE_TEST_SUITE_P(Tcp, TcpSocketTest, ::testing::Values(false));

TEST_P(TcpSocketTest, ConnectsToHostName) {
    socket->Connect("localhost", link->port);
    ASSERT_TRUE(Until([&] { return !events.empty(); }));
    EXPECT_THAT(events, ElementsAre(NetClientEvent::ConnectedEvent));
    socket->Connect("localhost", link->port);
    Step();
    EXPECT_EQ(events.size(), 1u) << "should ignore a second call while it is connected";
    socket->Close();
    events.clear();
    // This name is longer than any valid host name.
    socket->Connect(std::string(300, 'x'), link->port);
    EXPECT_TRUE(Until([&] { return !events.empty(); }));
    EXPECT_THAT(events, ElementsAre(NetClientEvent::DisconnectEvent));
}

TEST_P(TcpSocketTest, DelaysFramesWhilePeerDoesNotRead) {
    // Send frames until the buffers are full, while the peer doesn't read.
    Connect();
    constexpr int kFrameSize = 80000, kMaxFrames = 10000;
    std::string sent, arrived;
    for (int i = 0; i < kMaxFrames && socket->RoomFor(kFrameSize) == SocketRoom::Now; ++i) {
        const std::string frame(kFrameSize, static_cast<char>(i));
        socket->Send(Bytes(frame));
        socket->Update(room);
        sent += frame;
    }
    EXPECT_EQ(socket->RoomFor(kFrameSize), SocketRoom::Later);

    // When the peer reads again, everything arrives.
    EXPECT_TRUE(Until([&] { return (arrived += link->Take()).size() >= sent.size(); }));
    EXPECT_TRUE(arrived == sent);
    EXPECT_EQ(socket->RoomFor(kFrameSize), SocketRoom::Now);
    EXPECT_THAT(events, IsEmpty());
}

TEST_P(TcpSocketTest, SendingWithoutConnectionIsError) {
    socket->Send(Bytes("x"));
    EXPECT_THAT(TakeErrors(), ElementsAre("send error"));
    EXPECT_THAT(events, IsEmpty());
}

class UdpSocketTest : public SocketTest {
protected:
    PeerKcpLink& Peer() { return static_cast<PeerKcpLink&>(*link); }
};
INSTANTIATE_TEST_SUITE_P(Udp, UdpSocketTest, ::testing::Values(true));

TEST_P(UdpSocketTest, ProbesEveryFourSecondsThenGivesUp) {
    Peer().answersProbes = false;
    socket->Connect("127.0.0.1", link->port);
    constexpr int kStepsPerSecond = 100;
    std::vector<int> secondsOfProbes;
    for (int step = 1; events.empty() && step < 30 * kStepsPerSecond; ++step) {
        const int before = Peer().probes;
        Step();
        if (Peer().probes > before) secondsOfProbes.push_back(step / kStepsPerSecond);
    }
    EXPECT_THAT(secondsOfProbes, ElementsAre(0, 4, 8, 12));
    EXPECT_NEAR(clock.Steady(), 15, 0.1) << "should give up after 15 seconds";
    EXPECT_THAT(events, ElementsAre(NetClientEvent::DisconnectEvent));

    // The next attempt succeeds.
    Peer().answersProbes = true;
    events.clear();
    Connect();
}

TEST_P(UdpSocketTest, ResendsLostMessageWithinTenthOfSecond) {
    Connect();
    std::string all;
    const auto arrived = [&](const std::string& end) { return (all += link->Take()).ends_with(end); };
    // The peer answers quickly, which reduces the resend timeout to its minimum.
    for (int i = 0; i < 20; ++i) {
        socket->Send(Bytes("x"));
        ASSERT_TRUE(Until([&] { return arrived(std::string(i + 1, 'x')); }));
    }
    for (int i = 0; i < 20; ++i) Step();

    // Lose all datagrams for two steps. `lost` is a probability.
    Peer().faults.lost = 1;
    const double start = clock.Steady();
    socket->Send(Bytes("lost"));
    for (int i = 0; i < 2; ++i) Step();
    Peer().faults.lost = 0;
    ASSERT_TRUE(Until([&] { return arrived("lost"); }));
    EXPECT_THAT(clock.Steady() - start, ::testing::AllOf(::testing::Gt(0.03), ::testing::Lt(0.08)))
        << "should arrive after the minimum timeout of 30 ms";
}

TEST_P(UdpSocketTest, RejectsConversationIdZero) {
    Peer().conversation = 0xFFFFFFFF;
    socket->Connect("127.0.0.1", link->port);
    for (int i = 0; i < 5; ++i) Step();
    EXPECT_THAT(TakeErrors(), ElementsAre("response conv 0"));
    EXPECT_THAT(events, IsEmpty());
}

TEST_P(UdpSocketTest, RequiresNumericAddress) {
    socket->Connect("localhost", link->port);
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_THAT(events, ElementsAre(NetClientEvent::DisconnectEvent));
}

TEST_P(UdpSocketTest, ReconnectsWhileOldDatagramsStillArrive) {
    Connect();
    link->Send("old");
    EXPECT_TRUE(Until([&] { return received == "old"; }));

    // From now on, the peer sends all old datagrams again and again. Add a late answer to a probe, and some invalid
    // datagrams.
    Peer().replayed.insert(Peer().replayed.end(), {std::string("\1\2\3\4", 4), "", std::string(30, '\xff')});
    socket->Close();
    events.clear();
    received.clear();
    Connect();
    link->Send("new");
    EXPECT_TRUE(Until([&] { return received.size() >= 3; }));
    for (int i = 0; i < 50; ++i) Step();
    EXPECT_EQ(received, "new");
}

TEST_P(UdpSocketTest, RejectsMessagesLargerThanWindow) {
    Connect();
    // The socket's window has room for 128 segments. A datagram has 470 bytes, of which the header takes 24.
    constexpr int kWindow = 128, kSegmentSize = 470 - 24, kMaxMessage = kWindow * kSegmentSize;
    EXPECT_EQ(socket->RoomFor(kMaxMessage), SocketRoom::Now);
    EXPECT_EQ(socket->RoomFor(kMaxMessage + 1), SocketRoom::Never);

    // The peer sends a message that is too long. The message before it must still be reported, even if the client reads
    // nothing until both have arrived.
    link->Send("fits");
    link->Send(std::string(kMaxMessage + 1, 'x'));
    room = 0;
    for (int i = 0; i < 50; ++i) Step();
    room = 100;
    EXPECT_TRUE(Until([&] { return !events.empty(); }));
    EXPECT_EQ(received, "fits");
    EXPECT_THAT(events, ElementsAre(NetClientEvent::DisconnectEvent));
    EXPECT_THAT(TakeErrors(), ElementsAre("received message is too long"));
}

}  // namespace Quillory
