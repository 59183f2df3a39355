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
    void SetUp() override {
        PbProtocolPool::InitPbProtocolPool();
        InitManagers<LuaManager>();
        Start(
            "heard = '' "
            "function OnPeerConnected(service) heard = heard .. 'up ' .. service .. ' ' end "
            "function OnPeerDisconnected(service) heard = heard .. 'down ' .. service .. ' ' end "
            "function OnPeerMsg(service, body, id) heard = heard .. service .. ':' .. id .. ':' .. #body .. ' ' end");
        ASSERT_TRUE(NetManager::Instance().Init());
        server.RegisterMsg_Server(
            MSGID_C2BATTLE_ENTERROOM_REQ,
            [this](EServiceType service, const AnyMessage& message) {
                rooms.push_back(message ? message.As<C2BattleEnterRoomReq>()->sceneId : 0);
                auto answer = ProtoFactory::Get<vector3>();
                answer->x = 7;
                server.SendMessageToClient(1001, std::move(answer), service);
            },
            C2BattleEnterRoomReq::Schema);
    }

    GServerNetManager& server = GServerNetManager::Instance();
    std::vector<int64_t> rooms;
};

TEST_F(GServerNetManagerTest, ServerAnswersBeforeSendReturns) {
    SendEnterSceneReq(1);
    EXPECT_THAT(rooms, IsEmpty());
    Eval("Util.TurnServer(true) Util.ConnectServer(1, 'nowhere', 0, 1)");
    EXPECT_EQ(Eval("Util.SendEnterSceneReq(5) return heard"), "up 1 1:1001:2 ");
    EXPECT_EQ(Eval("heard = '' Util.SendData(65541, '\\8\\9', 1) Util.SendData(65541, '', 1) return heard"),
              "1:1001:2 1:1001:2 ");
    EXPECT_EQ(rooms, (std::vector<int64_t>{5, 9, 0}));

    int answer = 0;
    NetManager::Instance().RegisterMsg(
        1001, [&](EServiceType, const AnyMessage& message) { answer = message.As<vector3>()->x; }, vector3::Schema);
    EXPECT_EQ(Eval("heard = '' Util.SendEnterSceneReq(5) return heard"), "");
    EXPECT_EQ(answer, 7);

    Eval("Util.TurnServer(false)");
    server.SendMessageToClient(1002, {}, BattleService);
    EXPECT_EQ(Eval("return heard"), "");
}

TEST_F(GServerNetManagerTest, IgnoresMessagesWithoutServerHandler) {
    TurnServer(true);
    int pings = 0;
    server.RegisterMsg_Server(
        MsgId_Ping, [&](EServiceType, const AnyMessage&) { ++pings; }, C2BattleEnterRoomReq::Schema);
    EXPECT_FALSE(server.SendMessageToServer(MsgId_Ping, {}, LobbyService));
    EXPECT_TRUE(server.SendMessageToServer(MsgId_Ping, {}, BattleService));
    EXPECT_FALSE(server.SendMessageToServer(1005, {}, BattleService));
    EXPECT_EQ(pings, 1);
    server.RegisterMsg_Server(1005, nullptr, C2BattleEnterRoomReq::Schema);
    EXPECT_FALSE(server.SendMessageToServer(1005, {}, BattleService));
    server.UnRegisterMsg_Server(MsgId_Ping);
    EXPECT_FALSE(server.SendMessageToServer(MsgId_Ping, {}, BattleService));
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
        void OnPoint(EServiceType, const vector3* point) { heard.push_back(point ? point->x : -1); }
        std::vector<int> heard;
    } second;
    TurnServer(true);
    auto first = std::make_unique<TestListener>();
    NetManager::Instance().Register<vector3>(1001, Bind<&TestListener::OnPoint>(first.get()));
    server.Register<vector3>(1005, Bind<&TestListener::OnPoint>(first.get()));
    first.reset();
    EXPECT_EQ(Eval("Util.SendEnterSceneReq(5) return heard"), "1:1001:2 ");

    NetManager::Instance().Register<vector3>(1001, Bind<&TestListener::OnPoint>(&second));
    server.Register<vector3>(1005, Bind<&TestListener::OnPoint>(&second));
    SendEnterSceneReq(5);
    server.SendMessageToServer(1005, {}, BattleService);
    EXPECT_EQ(second.heard, (std::vector{7, -1}));
}

}  // namespace Quillory
