#include "net/GServerNetManager.h"

#include "core/lua/ScriptTest.h"
#include "net/NetFunctions.h"
#include "net/NetManager.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/Battle.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::IsEmpty;

/// Connects the client to a battle server created by the test.
class GServerNetManagerTest : public ScriptTest {
protected:
    /// Message with which the server answers when the client enters a room, and the `x` of this message.
    static constexpr int kAnswerId = 1001, kAnswerX = 7;
    /// What scripts note when they receive the answer.
    static constexpr const char* kAnswerHeard = "service 1 sent message 1001 with 2 bytes; ";
    /// What C++ handlers note for a message without a body.
    static constexpr int kNoBody = -1;

    void SetUp() override {
        PbProtocolPool::InitPbProtocolPool();
        InitManagers<LuaManager>();
        Start(
            "heard = '' "
            "function OnPeerConnected(service) heard = heard .. 'service ' .. service .. ' connected; ' end "
            "function OnPeerDisconnected(service) heard = heard .. 'service ' .. service .. ' disconnected; ' end "
            "function OnPeerMsg(service, body, id) heard = heard .. "
            "'service ' .. service .. ' sent message ' .. id .. ' with ' .. #body .. ' bytes; ' end");
        ASSERT_TRUE(NetManager::Instance().Init());
        server.RegisterMsg_Server(
            MSGID_C2BATTLE_ENTERROOM_REQ,
            [this](EServiceType service, const AnyMessage& message) {
                rooms.push_back(message ? message.As<C2BattleEnterRoomReq>()->sceneId : 0);
                auto answer = ProtoFactory::Get<vector3>();
                answer->x = kAnswerX;
                server.SendMessageToClient(kAnswerId, std::move(answer), service);
            },
            C2BattleEnterRoomReq::Schema);
    }

    GServerNetManager& server = GServerNetManager::Instance();
    std::vector<int64_t> rooms;
};

// The argument of `SendEnterSceneReq` is the room's ID. The server stores it in `rooms`, and sends an answer.
TEST_F(GServerNetManagerTest, ServerAnswersBeforeSendReturns) {
    // The server in this process has no address. Service 1 is the battle service.
    Eval(Format("Util.TurnServer(true) Util.ConnectServer({0}, 'nowhere', 0, {1})", BattleService, EProtocolType_Tcp));
    EXPECT_EQ(Eval("Util.SendEnterSceneReq(5) return heard"), std::string("service 1 connected; ") + kAnswerHeard);
    EXPECT_EQ(rooms, (std::vector<int64_t>{5}));
}

TEST_F(GServerNetManagerTest, ScriptsCanSendRequestAsBytes) {
    TurnServer(true);
    // The request has the ID 65541. First, its field 1 (byte 8) contains the room 9. Then the body is empty.
    EXPECT_EQ(Eval("Util.SendData(65541, '\\8\\9', 1) Util.SendData(65541, '', 1) return heard"),
              std::string(kAnswerHeard) + kAnswerHeard);
    EXPECT_EQ(rooms, (std::vector<int64_t>{9, 0}));
}

TEST_F(GServerNetManagerTest, HandlerReceivesAnswerInsteadOfScripts) {
    TurnServer(true);
    int answer = 0;
    NetManager::Instance().RegisterMsg(
        kAnswerId, [&](EServiceType, const AnyMessage& message) { answer = message.As<vector3>()->x; },
        vector3::Schema);
    EXPECT_EQ(Eval("Util.SendEnterSceneReq(5) return heard"), "");
    EXPECT_EQ(answer, kAnswerX);
}

TEST_F(GServerNetManagerTest, ExchangesNothingWhileTurnedOff) {
    SendEnterSceneReq(1);
    EXPECT_THAT(rooms, IsEmpty());

    Eval("Util.TurnServer(true) Util.TurnServer(false)");
    server.SendMessageToClient(1002, {}, BattleService);
    EXPECT_EQ(Eval("return heard"), "");
}

TEST_F(GServerNetManagerTest, IgnoresMessagesWithoutServerHandler) {
    // The server only has a handler for pings.
    TurnServer(true);
    constexpr int kOther = 1005;
    int pings = 0;
    server.RegisterMsg_Server(
        MsgId_Ping, [&](EServiceType, const AnyMessage&) { ++pings; }, C2BattleEnterRoomReq::Schema);
    const auto isHandled = [&](int id, EServiceType service) { return server.SendMessageToServer(id, {}, service); };
    EXPECT_TRUE(isHandled(MsgId_Ping, BattleService));
    EXPECT_FALSE(isHandled(MsgId_Ping, LobbyService)) << "should only receive messages to the battle service";
    EXPECT_FALSE(isHandled(kOther, BattleService));
    EXPECT_EQ(pings, 1);

    server.RegisterMsg_Server(kOther, nullptr, C2BattleEnterRoomReq::Schema);
    EXPECT_FALSE(isHandled(kOther, BattleService)) << "an empty handler should not count";
    server.UnRegisterMsg_Server(MsgId_Ping);
    EXPECT_FALSE(isHandled(MsgId_Ping, BattleService));
}

TEST_F(GServerNetManagerTest, ReturnsMessagesToTheirPools) {
    TurnServer(true);
    const void* const first = ProtoFactory::Get<C2BattleEnterRoomReq>().get();
    const void* const answer = ProtoFactory::Get<vector3>().get();
    SendEnterSceneReq(5);
    EXPECT_EQ(ProtoFactory::Get<C2BattleEnterRoomReq>().get(), first);
    EXPECT_EQ(ProtoFactory::Get<vector3>().get(), answer);
}

TEST_F(GServerNetManagerTest, DestroyedHandlerFreesItsId) {
    struct TestListener : Tracked {
        void OnPoint(EServiceType, const vector3* point) { heard.push_back(point ? point->x : kNoBody); }
        std::vector<int> heard;
    } second;
    // The first listener handles a message in the client and another in the server.
    constexpr int kServerMessage = 1005;
    TurnServer(true);
    auto first = std::make_unique<TestListener>();
    NetManager::Instance().Register<vector3>(kAnswerId, Bind<&TestListener::OnPoint>(first.get()));
    server.Register<vector3>(kServerMessage, Bind<&TestListener::OnPoint>(first.get()));
    first.reset();
    EXPECT_EQ(Eval("Util.SendEnterSceneReq(5) return heard"), kAnswerHeard) << "should reach the scripts again";

    // So the second listener can use the same IDs.
    NetManager::Instance().Register<vector3>(kAnswerId, Bind<&TestListener::OnPoint>(&second));
    server.Register<vector3>(kServerMessage, Bind<&TestListener::OnPoint>(&second));
    SendEnterSceneReq(5);
    server.SendMessageToServer(kServerMessage, {}, BattleService);
    EXPECT_EQ(second.heard, (std::vector{kAnswerX, kNoBody}));
}

}  // namespace Quillory
