#include "net/Session.h"

#include "engine/testing/GameTest.h"
#include "net/Bytes.h"
#include "net/MessagePacker.h"
#include "net/NetworkConnectionCounters.h"
#include "net/testing/TestPeer.h"
#include "protocol/messages/Common.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

/// A socket that is controlled by the test.
class FakeSocket final : public ISocket {
public:
    explicit FakeSocket(EventHandler handler, int kind_) : ISocket(std::move(handler)), kind(kind_) { last = this; }
    ~FakeSocket() override {
        if (last == this) last = nullptr;
    }

    void Connect(const std::string&, int) override { open = true; }
    void Send(std::span<const uint8_t> bytes) override { sent += AsText(bytes); }
    void Close() override {
        if (std::exchange(open, false)) Report(NetClientEvent::DisconnectEvent);
    }
    void Update(int room) override {
        const std::string part = arriving.substr(0, room);
        arriving.erase(0, part.size());
        if (!part.empty()) Report(NetClientEvent::RcvMsgEvent, AsBytes(part));
    }
    SocketRoom RoomFor(int64_t size) const override { return size > longest ? SocketRoom::Never : room; }
    void ReportConnected() { Report(NetClientEvent::ConnectedEvent); }

    static inline FakeSocket* last = nullptr;
    const int kind;
    bool open = false;
    std::string sent, arriving;
    SocketRoom room = SocketRoom::Now;
    int64_t longest = 1000000;
};

class SessionTest : public GameTest {
protected:
    using Frames = std::vector<TestPeer::Frame>;
    /// Arbitrary message IDs.
    static constexpr int kFirst = 1001, kSecond = 1002, kThird = 1003, kFourth = 1004;
    /// The encrypted data has a check byte after every `kCheckBlock` bytes.
    static constexpr int kCheckBlock = 4;

    void SetUp() override {
        Runtime::State<SocketFactory>().make = [](int kind, ISocket::EventHandler handler) -> std::unique_ptr<ISocket> {
            return std::make_unique<FakeSocket>(std::move(handler), kind);
        };
        session.Connect("", 0, EProtocolType_Tcp);
        socket = FakeSocket::last;
        for (int i = 0; i < 256; ++i) answer.rc4Data.Make() += static_cast<char>(i);
        answer.checkBlockLen = kCheckBlock;
        peer = NewPeerCipher();
    }
    /// Returns the service's cipher at the start of a connection.
    PeerCipher NewPeerCipher() const { return PeerCipher(*answer.rc4Data, /*x=*/0, /*y=*/0, kCheckBlock); }
    /// Connects the session, and completes the handshake.
    void Secure() {
        socket->ReportConnected();
        Pump();
        session.Secure(&answer);
        EXPECT_THAT(Pump(), ElementsAre(TestPeer::Frame{MsgId_Connect, ""}));
        socket->sent.clear();
    }
    /// Lets the session receive and send, and returns the frames that it has received.
    Frames Pump() {
        session.Update();
        Frames frames;
        for (ReceivedFrame frame; session.Receive(frame);)
            frames.push_back({frame.head.mMsgId, std::string(AsText(frame.body))});
        session.Flush(counters);
        return frames;
    }
    static std::string Make(int id, const std::string& body = "") { return TestPeer::Make(id, body); }

    Session session{LobbyService};
    FakeSocket* socket = nullptr;
    NetworkConnectionCounters counters;
    S2CSecurityPasswdRes answer;
    PeerCipher peer;
};

TEST_F(SessionTest, RequestsHandshakeWhenConnected) {
    socket->ReportConnected();
    Pump();
    // The request is a frame of 8 bytes, with the message ID 7 and no body.
    EXPECT_EQ(socket->sent, std::string("\x08\0\0\0\x07\0\0\0", 8));
}

TEST_F(SessionTest, DecryptsFramesReceivedBeforeAndAfterAnswerIsHandled) {
    socket->ReportConnected();
    Pump();
    // After its answer with the key, the service immediately sends encrypted frames. Their last 3 bytes arrive later.
    const std::string stream = peer.Encrypt(Make(kFirst, "first") + Make(kSecond, "second"));
    socket->arriving = stream.substr(0, stream.size() - 3);
    session.Update();
    session.Secure(&answer);
    EXPECT_THAT(Pump(), ElementsAre(TestPeer::Frame{MsgId_Connect, ""}, TestPeer::Frame{kFirst, "first"}));
    socket->arriving = stream.substr(stream.size() - 3);
    EXPECT_THAT(Pump(), ElementsAre(TestPeer::Frame{kSecond, "second"}));
}

TEST_F(SessionTest, EncryptsFramesAfterAnswer) {
    Secure();
    // Send two frames with the ID 1 and without a body. A frame starts with the bytes 8, 0, 0 and 0, and the key stream
    // of RC4 with 2, 5, 7 and 13, which results in 0A 05 07 0D. After every four bytes, except at the end, there is a
    // check byte: their sum, here 23.
    MessagePacker::PackData2Buffer(session.SendBuf(), /*tMsgId=*/1, {});
    MessagePacker::PackData2Buffer(session.SendBuf(), /*tMsgId=*/1, {});
    Pump();
    EXPECT_EQ(socket->sent, "\x0a\x05\x07\x0d\x23\x0c\x17\x1f\x28\x6a\x20\x38\x32\x48\xd2\x57\x65\x75\x86");
    EXPECT_EQ(counters.bytesOut, 3 * NetDefines::MSG_HEAD_LENGTH)
        << "should count the handshake and both frames, without check bytes";
}

TEST_F(SessionTest, SecondAnswerRestartsCipher) {
    Secure();
    socket->arriving = peer.Encrypt(Make(kThird));
    session.Update();
    session.Secure(&answer);
    peer = NewPeerCipher();
    EXPECT_THAT(Pump(), ElementsAre(TestPeer::Frame{MsgId_Connect, ""}, TestPeer::Frame{kThird, ""}));
    socket->arriving = peer.Encrypt(Make(kFourth));
    EXPECT_THAT(Pump(), ElementsAre(TestPeer::Frame{kFourth, ""}));
}

TEST_F(SessionTest, ReportsLostConnectionOnceAfterLastCompleteFrame) {
    Secure();
    socket->arriving = peer.Encrypt(Make(kFirst, "whole") + Make(kSecond, "cut").substr(0, 9));
    session.Update();
    socket->Close();
    EXPECT_THAT(Pump(), ElementsAre(TestPeer::Frame{kFirst, "whole"}, TestPeer::Frame{MsgId_DisConnect, ""}));
    EXPECT_THAT(Pump(), IsEmpty());
}

TEST_F(SessionTest, HandlesMessagesOfServiceThatDisconnectsAfterAnswer) {
    socket->ReportConnected();
    socket->arriving = peer.Encrypt(Make(kFirst, "banned"));
    session.Update();
    socket->Close();
    session.Secure(&answer);
    EXPECT_THAT(Pump(), ElementsAre(TestPeer::Frame{MsgId_Connect, ""}, TestPeer::Frame{kFirst, "banned"},
                                    TestPeer::Frame{MsgId_DisConnect, ""}));
}

TEST_F(SessionTest, DoesNotReportFailedConnect) {
    socket->Close();
    EXPECT_THAT(Pump(), IsEmpty());
}

TEST_F(SessionTest, ReportsLossBeforeHandshakeIsAnswered) {
    socket->ReportConnected();
    socket->Close();
    EXPECT_THAT(Pump(), ElementsAre(TestPeer::Frame{MsgId_DisConnect, ""}));
}

TEST_F(SessionTest, DoesNotReportReplacedConnectionAsLost) {
    Secure();
    session.Connect("", 0, EProtocolType_Tcp);
    EXPECT_THAT(Pump(), IsEmpty());
}

TEST_F(SessionTest, ClosesConnectionOnInvalidLength) {
    const int tooSmall = NetDefines::MSG_HEAD_LENGTH - 1, tooLarge = NetDefines::SBUF_SIZE + 1;
    for (const int length : {tooSmall, -1, tooLarge}) {
        Secure();
        socket->arriving = peer.Encrypt(TestPeer::Number(length) + "abcdefgh");
        EXPECT_THAT(Pump(), ElementsAre(TestPeer::Frame{MsgId_DisConnect, ""}));
        EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("connection closed")));
        EXPECT_FALSE(socket->open);
        session.Connect("", 0, EProtocolType_Tcp);
        peer = NewPeerCipher();
    }
}

TEST_F(SessionTest, ClosesConnectionOnWrongCheckByte) {
    Secure();
    socket->arriving = peer.Encrypt(Make(kFirst));
    session.Update();
    socket->arriving = peer.Encrypt(Make(kSecond));
    socket->arriving[0] ^= 1;
    EXPECT_THAT(Pump(), ElementsAre(TestPeer::Frame{kFirst, ""}, TestPeer::Frame{MsgId_DisConnect, ""}))
        << "should keep the valid frame";
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("connection closed")));
}

TEST_F(SessionTest, ClosesConnectionOnInvalidAnswer) {
    answer.checkBlockLen = 0;
    const S2CSecurityPasswdRes* const invalidAnswers[] = {&answer, nullptr};
    for (const S2CSecurityPasswdRes* invalidAnswer : invalidAnswers) {
        session.Connect("", 0, EProtocolType_Tcp);
        socket->ReportConnected();
        session.Secure(invalidAnswer);
        EXPECT_THAT(Pump(), ElementsAre(TestPeer::Frame{MsgId_DisConnect, ""}));
        EXPECT_THAT(TakeErrors().back(), HasSubstr("connection closed"));
    }
}

TEST_F(SessionTest, ReceivesOnlyAsMuchAsFits) {
    // The session's buffer has room for one of these frames, but not for two.
    Secure();
    const std::string frame = Make(kFirst, std::string(50000, 'x'));
    socket->arriving = peer.Encrypt(frame + frame + frame);
    size_t receivedFrames = 0;
    for (int round = 1; round <= 10; ++round) {
        session.Update();
        // Only take frames in every third round, so that data piles up.
        if (round % 3 == 0) receivedFrames += Pump().size();
    }
    EXPECT_EQ(receivedFrames, 3u);
}

TEST_F(SessionTest, KeepsFramesUntilSocketHasRoom) {
    Secure();
    // The socket never accepts more than 50 bytes at once. This is too little for message 1002 with its header and
    // check bytes.
    socket->longest = 50;
    socket->room = SocketRoom::Later;
    MessagePacker::PackData2Buffer(session.SendBuf(), kFirst, {});
    MessagePacker::PackData2Buffer(session.SendBuf(), kSecond, std::string(40, 0));
    MessagePacker::PackData2Buffer(session.SendBuf(), kThird, {});
    Pump();
    EXPECT_THAT(socket->sent, IsEmpty()) << "should wait until the socket has room";
    socket->room = SocketRoom::Now;
    Pump();
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("1002"))) << "should report and skip the message that is too long";
    EXPECT_EQ(peer.Decrypt(socket->sent), Make(kFirst) + Make(kThird));
}

TEST_F(SessionTest, RejectsMessageLargerThanSendBuffer) {
    // With its header of 8 bytes, this message is one byte too long.
    constexpr int kMaxBody = NetDefines::SBUF_SIZE - NetDefines::MSG_HEAD_LENGTH;
    MessagePacker::PackData2Buffer(session.SendBuf(), kFourth, std::string(kMaxBody + 1, 0));
    EXPECT_THAT(TakeErrors(), ElementsAre("BufData length is not enough,tMsgId :1004"));
}

TEST_F(SessionTest, CountsBytesForMovement) {
    for (const bool newSyncMode : {false, true}) {
        NetworkConnectionCounters counted;
        counted.isNewSyncMode = newSyncMode;
        // Each message has 100 bytes. Move commands only count in the new sync mode, and other messages never.
        constexpr int kPhysicsMove = 65555, kMoveCommand = 65812, kOther = 65553;
        for (const int id : {kPhysicsMove, kMoveCommand, kOther}) counted.CountOut({100, id});
        EXPECT_EQ(counted.moveCmdBytesOut, newSyncMode ? 200 : 100);
        EXPECT_EQ(counted.bytesOut, 300);

        // 300 bytes before the first update, and 50 before the second.
        counted.UpdateAverages();
        counted.CountOut({50, 1});
        counted.UpdateAverages();
        EXPECT_EQ(counted.avgBytesOut.graph.latest, 50);
        EXPECT_EQ(counted.avgBytesOut.graph.average, (300 + 50) / 2);
    }
}

TEST_F(SessionTest, ReplacesSocketWhenProtocolChanges) {
    session.Connect("", 0, EProtocolType_Udp);
    EXPECT_EQ(FakeSocket::last->kind, EProtocolType_Udp);
    FakeSocket* const kept = FakeSocket::last;
    session.Connect("", 0, EProtocolType_Udp);
    EXPECT_EQ(FakeSocket::last, kept);
}

}  // namespace Quillory
