#include "net/NetManager.h"

#include <fstream>
#include <iterator>

#include "core/lua/ScriptTest.h"
#include "core/lua/binding/ScriptFunction.h"
#include "net/NetworkConnectionCounters.h"
#include "net/sockets/NetDefines.h"
#include "net/testing/PeerKcpLink.h"
#include "net/testing/TestPeer.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/Common.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using ::testing::SizeIs;

/// Connects scripts to a test service that shares no code with the client.
class NetManagerTest : public ScriptTest, public ::testing::WithParamInterface<EProtocolType> {
protected:
    void MakePeer() {
        if (Udp()) peer = std::make_unique<TestPeer>(std::make_unique<PeerKcpLink>());
        if (!Udp()) peer = std::make_unique<TestPeer>(std::make_unique<PeerTcpLink>());
    }
    void SetUp() override {
        MakePeer();
        InitManagers<LuaManager>();
        Start(
            "function Listen(event, message)"
            "  OnPeerConnected = function(service) event('up ' .. service) end"
            "  OnPeerDisconnected = function(service) event('down ' .. service) end"
            "  OnPeerMsg = message "
            "end");
        lua->CallFunction("Listen", Delegate<void(std::string)>([this](std::string text) { events.push_back(text); }),
                          Delegate<void(int, std::string, int)>([this](int service, std::string body, int id) {
                              EXPECT_EQ(service, LobbyService);
                              received.push_back({id, body});
                          }));
        ASSERT_TRUE(net.Init());
    }

    /// Events that scripts receive.
    static std::string Connected(EServiceType service) { return "up " + std::to_string(service); }
    static std::string Lost(EServiceType service) { return "down " + std::to_string(service); }

    /// Arbitrary message IDs.
    static constexpr int kFirst = 1001, kSecond = 1002, kThird = 1003, kFourth = 1004;

    /// The ID of a message has 24 bits. Of the flags above, only the second means that the body is compressed.
    static constexpr int kLongId = 0x10013, kOtherLongId = 0x10014, kOtherFlag = 1 << 24, kCompressed = 1 << 25;

    static bool Udp() { return GetParam() == EProtocolType_Udp; }
    PeerKcpLink& Datagrams() { return static_cast<PeerKcpLink&>(*peer->link); }

    /// Lets the service and the client send and receive.
    void Pump() {
        clock.Advance(0.01);
        if (peer) peer->Poll(clock.Steady());
        net.Update();
    }
    bool Until(auto&& condition) {
        return StepUntil([this] { Pump(); }, condition);
    }
    /// Connects the client to the service, which plays the lobby's service.
    void Connect() {
        Eval(Format("Util.ConnectServer({0}, '127.0.0.1', {1}, {2})", LobbyService, peer->link->port, GetParam()));
        ASSERT_TRUE(Until([&] { return !events.empty(); }));
        ASSERT_THAT(std::exchange(events, {}), ElementsAre(Connected(LobbyService)));
    }

    NetManager& net = NetManager::Instance();
    std::unique_ptr<TestPeer> peer;
    std::vector<std::string> events;
    std::vector<TestPeer::Frame> received;
};

INSTANTIATE_TEST_SUITE_P(Protocols, NetManagerTest, ::testing::Values(EProtocolType_Tcp, EProtocolType_Udp),
                         [](const auto& info) { return info.param == EProtocolType_Udp ? "Udp" : "Tcp"; });

TEST_P(NetManagerTest, ScriptsExchangeMessagesWithService) {
    // The service sends each message back.
    peer->echoes = true;
    Connect();
    Eval(Format("lobby = {0} Util.SendData({1}, 'a\\0body', lobby) Util.SendData({2}, '', lobby)", LobbyService, kFirst,
                kSecond));
    EXPECT_TRUE(Until([&] { return received.size() == 2; }));
    EXPECT_THAT(received,
                ElementsAre(TestPeer::Frame{kFirst, std::string("a\0body", 6)}, TestPeer::Frame{kSecond, ""}));
    EXPECT_EQ(peer->WrongChecks(), 0) << "the client's check bytes should be right";

    Eval("Util.DisConnect(lobby) Util.SendData(1001, 'x', lobby)");
    EXPECT_THAT(TakeLog().back(), "session not connect: LobbyService");
    Pump();
    EXPECT_THAT(events, IsEmpty()) << "scripts should not be notified when they disconnect themselves";
}

TEST_P(NetManagerTest, EncryptsStreamsInChunksOfAnySize) {
    // The service sends each message back, in chunks of this size. A chunk may end inside a header.
    peer->echoes = true;
    for (const int chunk : {1, 3, 17, 1000}) {
        peer->chunk = chunk;
        // Also use different distances between the check bytes of the encryption.
        peer->block = chunk % 10 + 1;
        Connect();
        std::vector<TestPeer::Frame> sent;
        for (int i = 0; i < 12; ++i) {
            sent.push_back({kFirst + i, /*body=*/std::string(i * chunk / 2, static_cast<char>(i))});
            net.SendData(sent[i].id, sent[i].body, LobbyService);
        }
        EXPECT_TRUE(Until([&] { return received.size() == sent.size(); }));
        EXPECT_EQ(std::exchange(received, {}), sent);
    }
}

TEST_P(NetManagerTest, ReadsFramesRightAfterHandshake) {
    peer->afterHandshake = TestPeer::Make(kFirst, "first") + TestPeer::Make(kSecond, "second");
    Connect();
    EXPECT_TRUE(Until([&] { return received.size() == 2; }));
    EXPECT_THAT(received, ElementsAre(TestPeer::Frame{kFirst, "first"}, TestPeer::Frame{kSecond, "second"}));
}

// A service may already send frames before the handshake is complete, without encryption. The client handles them after
// it has reported that it is connected.
TEST_P(NetManagerTest, DelaysFramesReceivedBeforeHandshake) {
    constexpr int kQuestion = 1001, kPlain = 1002, kEnciphered = 1003, kAnswer = 1004;
    peer->beforeHandshake = TestPeer::Make(kQuestion, "") + TestPeer::Make(kPlain, "plain");
    peer->afterHandshake = TestPeer::Make(kEnciphered, "enciphered");
    net.Register<vector3>(kQuestion, {this, [&](EServiceType service, const vector3*) {
                                          EXPECT_THAT(events, ElementsAre(Connected(LobbyService)));
                                          net.SendData(kAnswer, "answer", service);
                                      }});
    Connect();
    EXPECT_TRUE(Until([&] { return received.size() == 2 && !peer->frames.empty(); }));
    EXPECT_THAT(received, ElementsAre(TestPeer::Frame{kPlain, "plain"}, TestPeer::Frame{kEnciphered, "enciphered"}));
    EXPECT_THAT(peer->frames, ElementsAre(TestPeer::Frame{kAnswer, "answer"}));
}

TEST_P(NetManagerTest, DecompressesBodies) {
    const auto read = [](const std::string& name) {
        std::ifstream file("src/net/testdata/quicklz/" + name, std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    Connect();
    peer->Send(kLongId | kCompressed, read("records.level3.qlz"));
    peer->Send(kOtherLongId | kOtherFlag, "plain");
    EXPECT_TRUE(Until([&] { return received.size() == 2; }));
    EXPECT_THAT(received,
                ElementsAre(TestPeer::Frame{kLongId, read("records.raw")}, TestPeer::Frame{kOtherLongId, "plain"}));
}

TEST_P(NetManagerTest, MalformedCompressedBodyEndsConnection) {
    Connect();
    peer->Send(kLongId | kCompressed, "no block");
    EXPECT_TRUE(Until([&] { return !events.empty(); }));
    EXPECT_THAT(events, ElementsAre(Lost(LobbyService)));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("connection closed")));
}

TEST_P(NetManagerTest, SpreadsBurstOverThreeUpdates) {
    Connect();
    constexpr int kMessages = 120;
    std::string burst;
    for (int i = 0; i < kMessages; ++i) burst += TestPeer::Make(kFirst + i, "x");
    const int before = net.counters().packagesIn;
    peer->SendBytes(burst);
    EXPECT_TRUE(Until([&] { return !received.empty(); }));
    // An update handles at most 50 messages.
    for (const size_t handled : {50, 100, kMessages}) {
        EXPECT_EQ(received.size(), handled);
        Pump();
    }
    EXPECT_EQ(net.counters().packagesIn - before, kMessages);
}

TEST_P(NetManagerTest, TransfersFramesOfMaximumSize) {
    peer->echoes = true;
    peer->chunk = 50000;
    Connect();
    // The body and the header must fit into the buffers. With UDP, the client can also send at most 128 segments of 446
    // bytes at once, or 57,088 bytes. These are a header of 8 bytes, a body of 49,944 bytes, and a check byte for every
    // seven of these bytes.
    constexpr int kMaxBody = NetDefines::SBUF_SIZE - NetDefines::MSG_HEAD_LENGTH, kMaxUdpBody = 49'944;
    const std::string body(Udp() ? kMaxUdpBody : kMaxBody, 'x');
    net.SendData(kFirst, body, LobbyService);
    EXPECT_TRUE(Until([&] { return received.size() == 1; }));
    EXPECT_EQ(received[0].body, body);
    peer->Send(kSecond, std::string(kMaxBody, 'y'));
    EXPECT_TRUE(Until([&] { return received.size() == 2; }));
    EXPECT_EQ(received[1].body, std::string(kMaxBody, 'y'));

    // A message that is one byte longer is dropped, but the connection continues to work.
    net.SendData(kThird, body + "x", LobbyService);
    net.SendData(kFourth, "after", LobbyService);
    EXPECT_TRUE(Until([&] { return received.size() == 3; }));
    EXPECT_EQ(received[2].id, kFourth);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("1003")));
}

TEST_P(NetManagerTest, ReportsLostServiceOnceAndReconnects) {
    // The service disappears after a complete frame and the header and first 7 bytes of another one.
    Connect();
    const std::string frame = TestPeer::Make(kSecond, "a frame that is cut");
    peer->SendBytes(TestPeer::Make(kFirst, "whole") + frame.substr(0, NetDefines::MSG_HEAD_LENGTH + 7));
    EXPECT_TRUE(Until([&] { return !received.empty(); }));
    peer.reset();
    // With UDP, the client only notices a missing peer when it sends something.
    if (Udp()) net.SendData(kThird, "x", LobbyService);
    EXPECT_TRUE(Until([&] { return !events.empty(); }));
    for (int i = 0; i < 10; ++i) Pump();
    EXPECT_THAT(std::exchange(events, {}), ElementsAre(Lost(LobbyService))) << "should report the loss only once";
    EXPECT_THAT(received, SizeIs(1)) << "should drop the incomplete frame";

    MakePeer();
    peer->echoes = true;
    Connect();
    net.SendData(kThird, "again", LobbyService);
    EXPECT_TRUE(Until([&] { return received.size() == 2; }));
}

TEST_P(NetManagerTest, FailingHandlerReceivesNextMessages) {
    constexpr int kNoMessage = -1;
    std::vector<int> values;
    net.RegisterMsg(
        kFirst,
        [&](EServiceType, const AnyMessage& message) {
            values.push_back(message ? message.As<vector3>()->x : kNoMessage);
            throw Error("of a handler");
        },
        vector3::Schema);
    net.RegisterMsg(kFirst, nullptr, vector3::Schema);
    EXPECT_THAT(TakeErrors(), ElementsAre("Register msgId error! id:1001, has aready be registered!"));

    Connect();
    const std::string empty, malformed = "\xff";
    peer->SendBytes(TestPeer::Make(kFirst, Encode(vector3{.x = 5})) + TestPeer::Make(kFirst, empty) +
                    TestPeer::Make(kFirst, malformed));
    EXPECT_TRUE(Until([&] { return values.size() == 3; }));
    EXPECT_THAT(values, ElementsAre(5, kNoMessage, kNoMessage));
    EXPECT_THAT(received, IsEmpty()) << "scripts should not receive messages with a handler";
    EXPECT_THAT(TakeErrors(), SizeIs(4)) << "should report three exceptions and the malformed message";
}

TEST_P(NetManagerTest, HandlerMayChangeConnections) {
    int calls = 0;
    net.RegisterMsg(
        kFirst,
        [&](EServiceType service, const AnyMessage&) {
            ++calls;
            net.UnRegisterMsg(kFirst);
            net.DisConnectService(service);
            net.ConnectServer(ChatService, "127.0.0.1", peer->link->port, GetParam());
            throw Error("of a handler");
        },
        vector3::Schema);
    Connect();
    peer->SendBytes(TestPeer::Make(kFirst, "") + TestPeer::Make(kFirst, "late"));
    EXPECT_TRUE(Until([&] { return !events.empty(); }));
    EXPECT_THAT(events, ElementsAre(Connected(ChatService)));
    EXPECT_EQ(calls, 1);
    EXPECT_THAT(received, IsEmpty()) << "should drop the messages of the old connection";
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("of a handler")));
}

class UdpNetManagerTest : public NetManagerTest {};
INSTANTIATE_TEST_SUITE_P(Udp, UdpNetManagerTest, ::testing::Values(EProtocolType_Udp));

TEST_P(UdpNetManagerTest, WorksOnUnreliableNetwork) {
    peer->echoes = true;
    Datagrams().faults = {.lost = 0.1, .duplicated = 0.1, .delayed = 0.1};
    for (int conversation = 0; conversation < 2; ++conversation) {
        Connect();
        std::vector<TestPeer::Frame> sent;
        for (int i = 0; i < 300; ++i) {
            // Bodies of different lengths, up to 1499 bytes. Longer ones need several datagrams.
            sent.push_back({kFirst + i, std::string(i * 7 % 1500, static_cast<char>(i))});
            net.SendData(sent[i].id, sent[i].body, LobbyService);
            if (i % 10 == 0) Pump();
        }
        EXPECT_TRUE(Until([&] { return received.size() == sent.size(); }));
        EXPECT_EQ(std::exchange(received, {}), sent);
        EXPECT_EQ(peer->WrongChecks(), 0);
        // Send datagrams of this conversation again during the next one.
        Datagrams().replayed.assign(Datagrams().sent.end() - 100, Datagrams().sent.end());
    }
}

}  // namespace Quillory
