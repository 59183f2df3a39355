/*
 * Runs GM command lines through `Interpret` and compares the results with what each command should
 * do. The fixture sets up a battle with a local player, a script environment and two TCP peers
 * that stand in for the battle server and the lobby server. Commands that send something are
 * checked with `Sent`, which collects the frames reaching either peer, and `ExpectMessages`, which
 * compares them with an ID and an encoded body. Commands that act on the client are checked with
 * `ExpectEffects`, which looks at the changed state straight after each line. Logs, warnings and
 * errors are taken out of the test's log, so each check sees only what was logged since the last
 * one.
 */
#include "devtools/gm/GmCommands.h"

#include "assets/Bundles.h"
#include "battle/AISwitchComponent.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/UtilState.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/movement/input/ViewRotationSpeeds.h"
#include "battle/weapons/OperatorController.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "battle/weapons/camera/GyroAnimationController.h"
#include "core/lua/LuaManager.h"
#include "core/managers/GlobalConst.h"
#include "engine/application/Screen.h"
#include "engine/files/Preferences.h"
#include "engine/scenery/SkyManager.h"
#include "engine/shapes/ShapeDrawer.h"
#include "engine/time/Time.h"
#include "net/NetManager.h"
#include "net/testing/TestPeer.h"
#include "platform/channel/LocalSDKManager.h"
#include "platform/testing/FakeServices.h"
#include "protocol/messages/Common.h"
#include "protocol/messages/Lobby.h"
#include "protocol/messages/Match.h"
#include "protocol/messages/Team.h"
#include "protocol/pool/ProtoFactory.h"
#include "script/LobbyState.h"
#include "ui/framework/stages/StageManager.h"

namespace Quillory::Gm {

using namespace PbProtocol;
using ::testing::ElementsAre;
using ::testing::HasSubstr;

/// A battle in which the local player has the ID 42. The game is connected to a fake battle server and a fake lobby
/// server.
class GmCommandsTest : public ActorTest {
protected:
    // The order matters: the managers are registered before `Manager::Init`, and the scripts run
    // before the connections are opened, because the script does the counting of connections that
    // the constructor waits for.
    GmCommandsTest() {
        // A minimal replacement for the game's start script. It defines the functions that these
        // tests rely on: `ChangeCurrentServerInfo` and `GuideManager.SaveAllPass` print, so that
        // their calls show up in the log, and `Connected` returns how often `OnPeerConnected` was
        // called.
        tables["TLua/Script/Init"] =
            "function Update() end function LateUpdate() end function OnApplicationQuit() end "
            "function StageManager.OnAction(action, name, ready) if action == 'OnPrepare' then ready() end end "
            "function ChangeCurrentServerInfo(server) print(server) end "
            "function OnPeerMsg() end function OnPeerDisconnected() end "
            "connected = 0 function OnPeerConnected() connected = connected + 1 end "
            "function Connected() return connected end "
            "GuideManager = {SaveAllPass = function() print('all passed') end}";
        Enter();
        SpawnPlayer();
        PbProtocolPool::InitPbProtocolPool();
        Manager::RegisterManager<LuaManager>("tools");
        Manager::RegisterManager<StageManager>("tools");
        Manager::RegisterManager<LocalSDKManager>("tools");
        Manager::Init();
        LuaManager& scripts = *Manager::Get<LuaManager>();
        scripts.Run();
        NetManager::Instance().Init();
        NetManager::Instance().TurnGameServer = false;
        // `peers` is declared at the end of the class, but its initializer has already run when
        // the constructor's body starts, so the ports are known here.
        for (const auto& [service, peer] : peers)
            NetManager::Instance().ConnectServer(service, "127.0.0.1", peer->link->port, EProtocolType_Tcp);
        // Connecting takes several steps of both sides. The script must have counted 2
        // connections, one per peer, before a test may send anything.
        EXPECT_TRUE(StepUntil([this] { Pump(); }, [&] { return scripts.InvokeLuaFunction<int>("Connected") == 2; }));
        // Drops what the setup has logged. Otherwise tests that count warnings or search the log
        // would also see these lines.
        TakeLog();
        TakeWarnings();
    }

    // Advances the network by one step of 0.01 seconds of the test's clock. Both ends run in this
    // thread, so nothing arrives at a peer or at the client unless this is called repeatedly.
    void Pump() {
        clock.Advance(0.01);
        for (const auto& [service, peer] : peers) peer->Poll(clock.Steady());
        NetManager::Instance().Update();
    }
    /// Executes a developer command. Returns the messages that it sends: first those to the battle server, then those
    /// to the lobby server.
    std::vector<TestPeer::Frame> Sent(const std::string& line) {
        // The ID of a marker message that ends the frames of one command. It must differ from the
        // ID of every message that a tested command sends; those are all above 0xffff.
        constexpr int kLast = 1234;
        Interpret(line);
        std::vector<TestPeer::Frame> frames;
        for (const auto& [service, peer] : peers) {
            // The marker follows the command's own messages on the same TCP connection, which
            // keeps their order. Once it arrives, everything sent before it has arrived too, so an
            // empty result proves that the command sent nothing, without waiting for a timeout.
            NetManager::Instance().SendData(kLast, "", service);
            const bool came =
                StepUntil([this] { Pump(); }, [&] { return !peer->frames.empty() && peer->frames.back().id == kLast; });
            // Stops the test here, because `pop_back` below relies on the marker being the last
            // frame.
            if (!came) throw std::runtime_error("the service gets nothing");
            peer->frames.pop_back();
            // Takes the frames out of the peer, so that the next call starts with an empty list.
            for (const TestPeer::Frame& frame : std::exchange(peer->frames, {})) {
                // The upper 16 bits of an ID name the service: 0x1004d >> 16 is 1, the battle
                // server, and 0xf0053 >> 16 is 15. Frames must carry the battle server's number
                // exactly if they arrived at its peer. Other numbers, such as the 2 of 0x20003,
                // belong on the lobby connection.
                EXPECT_EQ(frame.id >> 16 == BattleService, service == BattleService) << line;
                frames.push_back(frame);
            }
        }
        return frames;
    }

    // Must equal the ID that the battle gives to the local player, because `LocalPlayerId` reads
    // it from there. It's also part of the preference keys below that end in 42.
    static constexpr int64_t kOwnId = 42;
    /// An ID that doesn't fit into 32 bits.
    static constexpr int64_t kLargeId = 5'000'000'000;

    /// A command, with the ID and the content of the message that it should send.
    struct SentCommand {
        const char* line;
        int id;
        // The encoded message, or an empty string if the message consists only of its ID.
        std::string body;
    };
    // Each line must send exactly one message, to one of the two servers. A line with the wrong
    // number of words would log a warning, which the last check would find.
    void ExpectMessages(const std::vector<SentCommand>& cases) {
        for (const auto& [line, id, body] : cases)
            EXPECT_THAT(Sent(line), ElementsAre(TestPeer::Frame{id, body})) << line;
        EXPECT_THAT(TakeWarnings(), ::testing::IsEmpty());
    }

    /// A command that only concerns this client, with a condition that should be true afterwards.
    struct LocalCommand {
        const char* line;
        std::function<bool()> isDone;
    };
    // The lines run one after another in the same battle, so a case can build on the one before:
    // "ai 2" proves something only because "ai 1" has turned the switch on. Messages that a line
    // sends are not checked here.
    static void ExpectEffects(const std::vector<LocalCommand>& cases) {
        for (const auto& [line, isDone] : cases) {
            Interpret(line);
            EXPECT_TRUE(isDone()) << line;
        }
    }

    // The map is constant, but the peers in it are not, so `Sent` can empty their frames.
    // Iteration follows the order of the `EServiceType` values, which decides the order of the
    // frames that `Sent` returns.
    const std::map<EServiceType, std::unique_ptr<TestPeer>> peers = [] {
        std::map<EServiceType, std::unique_ptr<TestPeer>> made;
        for (const EServiceType service : {BattleService, LobbyService})
            made[service] = std::make_unique<TestPeer>(std::make_unique<PeerTcpLink>());
        return made;
    }();
};

// The first line also checks that spaces around the line and capital letters don't matter. Several
// names begin with another one, as "addweaponchip" does with "addweapon", so these cases depend on
// the longest name winning. The order of the words isn't always that of the fields: in "loginfund
// 1 2 3", the 2 is the reward count and the 3 is the day. Text arrives in lower case, so "Abc"
// becomes "abc".
TEST_F(GmCommandsTest, SendsCommandsForItemsAndProgress) {
    ExpectMessages(
        {{"  AddWeaponChip 7 ", 0xf0053, Encode(C2LobbyAddWeaponExp{.weaponId = 7})},
         {"hangup", 0xf001c, ""},
         {"additem 5 -3", 0xf000a, Encode(C2LobbyAddItemReq{.itemId = 5, .itemNum = -3})},
         {"addweapon 7", 0xf0099, Encode(C2LobbyAddWeapon{.weaponskinId = 7})},
         {"addexp 7", 0xf0065, Encode(C2LobbyAddPlayerExp{.exp = 7})},
         {"pveid 7", 0xf021d, Encode(C2LobbySetCurPveIdReq{.curPveId = 7})},
         {"addallpskill 7", 0xf0158, Encode(C2LobbyAddAllPskillReq{.count = 7})},
         {"addchestchip 7", 0xf009d, Encode(C2LobbyAddChest{.count = 7})},
         {"addchest 7", 0xf0066, Encode(C2LobbyAddChest{.count = 7})},
         {"ad 1 2 5000000000", 0xf011a,
          Encode(C2LobbyRewardAdShowCompleteReq{
              .playerId = kOwnId, .sourceType = 1, .exclusiveId = kLargeId, .adState = 2})},
         {"addrank 7", 0xf0119, Encode(C2LobbyAddBattlePassRank{.playerId = kOwnId, .addNum = 7})},
         {"wl 7", 0xf0134, Encode(Lobby2CGMChangeWeaponLevel{.level = 7})},
         {"wl 7 8", 0xf0134, Encode(Lobby2CGMChangeWeaponLevel{.weaponSkinId = 8, .level = 7})},
         {"addactivethemescore 1 2", 0xf0147,
          Encode(Lobby2ActiveThemeScoreAdd{.playerId = kOwnId, .themeIndex = 1, .addScore = 2})},
         {"gmleague 1 2 3", 0xf0165, Encode(Lobby2CLeagueGM{.cfgId = 1, .failNum = 3, .winNum = 2})},
         {"gift Abc 2", 0xf0063, Encode(C2LobbyCdkeyReq{.cdkey = "abc"})},
         {"usecdkey Abc", 0xf0063, Encode(C2LobbyCdkeyReq{.cdkey = "abc"})},
         {"loginfund 1 2 3", 0xf016c, Encode(C2LobbyLoginFundGM{.cfgId = 1, .loginDay = 3, .rewardCount = 2})},
         {"allmap 1", 0xf0096, Encode(Lobby2COpenAllMap{.isOpen = true})}});
}

// The first three commands send the same type of message with the same content, so only the ID
// tells them apart.
TEST_F(GmCommandsTest, SendsCommandsForTasks) {
    ExpectMessages({{"endtask 7", 0xf00a4, Encode(C2LobbyEndTask{.taskId = 7})},
                    {"gettask 7", 0xf00a5, Encode(C2LobbyEndTask{.taskId = 7})},
                    {"endnovicetask 7", 0xf00e3, Encode(C2LobbyEndTask{.taskId = 7})},
                    {"refreshtask 7", 0xf00a6, Encode(C2LobbyRefreshTask{.weekDay = 7})},
                    {"condtask 1 2", 0xf0135, Encode(C2LobbyGMTaskCond{.condType = 1, .addValue = 2})}});
}

// The large ID would be rejected or cut off if a command parsed it as a 32-bit number. "addzan"
// and "applaud" send the same message, but "addzan" takes the sender from the battle, whereas
// "applaud" reads both players from the line.
TEST_F(GmCommandsTest, SendsCommandsForAccountsAndOtherPlayers) {
    ExpectMessages(
        {{"bind A b", 0xf0008, Encode(C2LobbyBindAccountReq{.userCurUnique = "a", .userBindUnique = "b"})},
         {"change A b", 0xf0017, Encode(C2LobbyChangeAccountReq{.userCurUnique = "a", .userChangeUnique = "b"})},
         {"getplayerinfo 5000000000", 0xf00be,
          Encode(OthersAndRedisGerPlayerAllInfoReq{.targetPlayerId = kLargeId, .selfPlayerId = kOwnId})},
         {"addzan 5000000000 x", 0xf00c1,
          Encode(LobbyPlayerSocialData{
              .playerId = kOwnId, .targetPlayerId = kLargeId, .userUnique = "x", .applaudNum = 1})},
         {"applaud 1 2", 0xf00c1, Encode(LobbyPlayerSocialData{.playerId = 1, .targetPlayerId = 2, .applaudNum = 1})},
         {"addfaveranum 5000000000 2", 0xf0156, Encode(AddFavorabilityData{.friendId = kLargeId, .addValue = 2})},
         {"zx 5000000000", 0xf0013, Encode(C2LobbyDeleteAccountReq{.playerId = kLargeId})}});
}

// The second word selects the action, and some actions begin with the name of another: "addres"
// with "add", and "pushtemp" with "push". "find" puts its last word into `userName`, while "add"
// puts it into `userUnique`.
TEST_F(GmCommandsTest, SendsCommandsForFriends) {
    ExpectMessages(
        {{"tf find 5000000000 Ann", 0xf0074, Encode(FriendData{.playerId = kLargeId, .userName = "ann"})},
         {"tf add 5000000000 Ann", 0xf0069, Encode(FriendData{.playerId = kLargeId, .userUnique = "ann"})},
         {"tf addres 3", 0xf006c, Encode(FriendRet{.retCode = 3, .friendData = FriendData()})},
         {"tf push", 0xf0076, ""},
         {"tf pushtemp 5000000000", 0xf0078, Encode(FriendDataList{.friendDataList = {{.playerId = kLargeId}}})},
         {"tf del 5000000000", 0xf006f, Encode(FriendData{.playerId = kLargeId})}});
}

// Some words don't reach the message: "entermap" sends its first argument as the scene and the
// next three as weapons, but not the 5. Conversely, the lobby ID 2588681 and the scene 18 of "tm
// invires" are fixed values that don't come from the line.
TEST_F(GmCommandsTest, SendsCommandsForTeamsAndMatches) {
    const TeamerData mate{.playerId = kLargeId, .userUnique = "ann"};
    ExpectMessages(
        {{"entermap 1 2 3 4 5", 0xf0007, Encode(C2LobbyStartBattleReq{.sceneTblId = 1, .pveWeaponIds = {2, 3, 4}})},
         {"cancel", 0x20003, Encode(Lobby2MatchCancleMatchReq{.playerId = kOwnId})},
         {"tm invi 5000000000 ann", 0xf007d, Encode(TeamerReq{.teamerData = mate})},
         {"tm kick 5000000000 ann", 0xf0082, Encode(TeamerReq{.teamerData = mate})},
         {"tm quit 5000000000 ann", 0xf0084, Encode(TeamerReq{.teamerData = mate})},
         {"tm invires 3 5000000000 ann", 0xf0080,
          Encode(TeamDataRet{.teamerDatas = {{.playerId = kLargeId, .userUnique = "ann", .lobbyId = 2588681}},
                             .sceneTblId = 18,
                             .retCode = 3})},
         {"tm updateteamer 3 4", 0xf008d, Encode(TeamerReq{.retCode = 3, .teamerData = TeamerData{.status = 4}})},
         {"tm updateteam 3 4", 0xf008e, Encode(TeamData{.sceneTblId = 4, .retCode = 3})},
         {"tm startmatch", 0xf008b, ""}});
}

// These commands go to the battle server although the test never switches to the battle stage;
// only unknown commands depend on that. "acw" drops its second argument, "addhp" is sent under the
// name "hp", and "sta" and "cca" fill `index`, `selectIndex` and `followIndex` in the order of the
// words.
TEST_F(GmCommandsTest, SendsCommandsToBattleServer) {
    ExpectMessages(
        {{"wd 1 2", 0x1004d, Encode(C2BattleWatchAdReq{.playerId = kOwnId, .sceneId = 2, .sourceType = 1})},
         {"tgoal 1 2", 0x10035, Encode(C2BattleFootballGoalReq{.playerIndex = 1, .doorCamp = 2})},
         {"adp 1 2", 0x10027, Encode(C2BattleCommand{.command = "adp", .param1 = 1, .param2 = 2})},
         {"acw 1 2", 0x10027, Encode(C2BattleCommand{.command = "acw", .param1 = 1})},
         {"acp 1 2", 0x10027, Encode(C2BattleCommand{.command = "acp", .param1 = 1, .param2 = 2})},
         {"addhp 1", 0x10027, Encode(C2BattleCommand{.command = "hp", .param1 = 1})},
         {"cw 1 2", 0x10003, Encode(C2BattleActorChangeWeaponReq{.weaponSkinId = 2, .actorIndex = 1})},
         {"sta 1 2 3", 0x1002e, Encode(C2BattleSelectAreaReq{.followIndex = 3, .selectIndex = 2, .index = 1})},
         {"cca 1 2 3", 0x10048, Encode(C2BattleCancelAreaReq{.followIndex = 3, .selectIndex = 2, .index = 1})}});
}

// The text is sent whole rather than put together from its words, so the double space survives. It
// is in lower case, because `Line` converts it before any command sees it.
TEST_F(GmCommandsTest, SendsUnknownCommandsToLobbyAsText) {
    ExpectMessages({{"Free  words", 0xf0006, Encode(C2LobbyCommand{.command = "free  words"})}});
}

TEST_F(GmCommandsTest, ReportsInvalidLinesWithoutSending) {
    // Too few or too many words.
    for (const char* line : {"additem 5", "pveid 1 2", "tm invi 5", "tf nobody 1", "gmleague 1 2 3 4", "gift",
                             "usecdkey a b", "loginfund 1 2"}) {
        // A wrong number of words is only a warning, and `Run` returns before the action starts,
        // so nothing may be sent.
        EXPECT_THAT(Sent(line), ::testing::IsEmpty()) << line;
        EXPECT_EQ(TakeWarnings().size(), 1u) << line;
    }
    // Invalid numbers.
    for (const char* line : {"additem 5 x", "additem 5  3", "additem 5 3000000000", "timescale nan", "setscreen 0",
                             "tm invires 1 2x ann", "zx 99999999999999999999"}) {
        // The numbers fail for different reasons. 3000000000 exceeds the largest 32-bit integer,
        // 2147483647, and the last one doesn't even fit into 64 bits. The double space in "additem
        // 5  3" leaves an empty word where the number should be. 0 is an integer, but `SetScreen`
        // itself rejects heights that aren't positive.
        EXPECT_THAT(Sent(line), ::testing::IsEmpty()) << line;
        EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("isn't a valid number"))) << line;
    }
    // "timescale nan" must fail while its word is parsed, before the time scale is set.
    EXPECT_EQ(Time::TimeScale(), 1);
    // `Interpret` catches only `InvalidNumber`, so any other exception must reach the caller.
    EXPECT_THROW(Interpret("testexception"), Error);
}

TEST_F(GmCommandsTest, SendsUnknownCommandsToBattleServerDuringBattle) {
    // The fixture has a battle but isn't in the battle stage, and there unknown commands go to the
    // lobby. After the switch, the same kind of line must go to the battle server.
    Manager::Get<StageManager>()->SwitchToStage(Runtime::State<GlobalConst>().BattleStage, {});
    RunFrames(1);
    // A battle command has room for two numbers, so the 7 is dropped.
    EXPECT_THAT(Sent("gold 5 6 7"),
                ElementsAre(TestPeer::Frame{MSGID_C2BATTLE_COMMAND_REQ,
                                            Encode(C2BattleCommand{.command = "gold", .param1 = 5, .param2 = 6})}));
    // The exceptions to the rule: even during a battle, these go to the lobby server, as the whole
    // line of text.
    for (const char* line : {"time 5", "atime 5"})
        EXPECT_THAT(Sent(line),
                    ElementsAre(TestPeer::Frame{MSGID_C2LOBBY_COMMAND_REQ, Encode(C2LobbyCommand{.command = line})}));
}

// "move 0" turns `StopMove` on, because that switch is the reverse of the command: its handler
// compares the argument with "0" instead of "1". "ai 2" shows that any argument other than "1"
// turns the switch off, not just "0".
TEST_F(GmCommandsTest, CommandsControlBots) {
    AISwitchComponent& bots = *battle->aIModule().GetSingleEntity().aiSwtichComponent();
    ExpectEffects({{"ai 1", [&] { return bots.Switch; }},
                   {"ai 2", [&] { return !bots.Switch; }},
                   {"move 0", [&] { return bots.StopMove; }},
                   {"shownode 1", [&] { return bots.ShowNode; }},
                   {"shoot 0", [&] { return !bots.CanShoot; }},
                   {"autobattle 1", [] { return IsAutoBattle(); }},
                   {"autobattle 0", [] { return !IsAutoBattle(); }}});
    // "autobattle 1" logs an error, because the test's tables don't contain a bot that could control the player.
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("AgentId")));
}

TEST_F(GmCommandsTest, CommandsChangeControls) {
    InputComponent& input = *LocalPlayer()->inputComponent();
    OperatorControllerNew& aim = OperatorControllerNew::Instance();
    ViewRotationSpeeds& speeds = Runtime::State<ViewRotationSpeeds>();
    // "setpanrange" looks for an existing component of this type and does nothing without one, so
    // the test has to create it.
    const auto& gyro = SceneObject::Create("Gyro").AddComponent<GyroAnimationController>();
    ExpectEffects(
        {{"inputparkour 1", [&] { return input.isContinuous; }},
         {"inputparkour 0", [&] { return !input.isContinuous; }},
         {"setpanrange 7.5", [&] { return gyro.m_fAngleRange == 7.5f; }},
         {"camsmooth 1 2 3 4",
          [&] {
              // The four arguments are spread over two objects. Comparing them in the order of the
              // words would reveal swapped fields.
              return std::tuple(aim._Smoothing, speeds.RotSpeedX_, speeds.RotSpeedY_, aim._RotInitLen) ==
                     std::tuple(1, 2, 3, 4);
          }},
         {"inputm 1 x 3", [&] { return OperatorController::Instance().M == 1 && aim.Mmin != 3 && aim.Mmax == 3; }}});
}

// "setscreen 99999" asks for more than the display has, so the height is limited: on a display of
// 1920 x 1080, the result would stay 1920 x 1080. The largest time step is twice the fixed one, 2
// * 0.05 = 0.1 seconds. For "meshanim", 1 selects swapped meshes and any other number the shader.
TEST_F(GmCommandsTest, CommandsChangeGraphics) {
    PVE2GamePlayConstant& monsters = PVE2GamePlayConstant::Get();
    SceneObject::Create("SkyManager").AddComponent<SkyManager>();
    ExpectEffects(
        {{"drawc", [] { return ShapeDrawer::DebugOnce(); }},
         {"texturelevel 1", [] { return Bundles::activeVariant() == Bundles::TEXTURE_VARIANT_LOW; }},
         {"texturelevel 0", [] { return Bundles::activeVariant() == Bundles::TEXTURE_VARIANT_HIGH; }},
         {"camera 0", [] { return !SharedWithScripts().openOcclusionCulling; }},
         {"meshanim 1", [&] { return monsters.ShaderAnimatorFlagControl && !monsters.MonsterUseShaderAnimator; }},
         {"meshanim 2", [&] { return monsters.MonsterUseShaderAnimator; }},
         {"setweather 3", [] { return GetSceneComponent<SceneComponent>()->CurrentWeatherID == 3; }},
         {"setscreen 99999", [] { return Time::FixedDeltaTime() == 0.05f && Time::MaximumDeltaTime() == 0.1f; }}});
    // `SetScreen` reports the new resolution at the level of errors, so one error is expected
    // although the command succeeds.
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Screen.SetScaleScreenResolution(")));
}

// "changenoviceday" stores the day under a key that ends with the player's ID. "maprefresh" writes
// each game mode's own number as its chosen map, so mode 1 gets "1"; this needs at least one mode
// in the tables. 0.5 and 7.5 are exact in binary, so comparing with `==` works.
TEST_F(GmCommandsTest, CommandsChangeTimeAndLobby) {
    ExpectEffects({{"allmap 1", [] { return Runtime::State<LobbyState>().isAllMap; }},
                   {"timescale 0.5", [] { return Time::TimeScale() == 0.5f; }},
                   {"setreleasetime 7.5", [] { return Bundles::releaseTime() == 7.5f; }},
                   {"changenoviceday 3", [] { return Preferences::GetInt("GM_NoviceTaskDay42") == 3; }},
                   {"maprefresh", [] { return Preferences::GetString("gameModel1") == "1"; }}});
}

TEST_F(GmCommandsTest, ClearskinForgetsNewSkins) {
    // Stores a marker first, so that the empty string afterwards can only come from the command.
    Preferences::SetString("SkinShowNewTips42", "1&2:0|");
    Interpret("clearskin");
    EXPECT_EQ(Preferences::GetString("SkinShowNewTips42"), "");
}

// The output of these commands isn't compared. In the last line, two points share one operator and
// one group of values, so the handler must reuse the last item for point 1.
TEST_F(GmCommandsTest, CommandsOfToolsRunWithoutErrors) {
    for (const char* line :
         {"snapshotmemory", "dumpprofile", "logtextpool", "logcsp", "logassetspool", "logbundlespool", "setbundles",
          "logprotopool", "logbytebufferpool", "ping 30", "recoil all x * 1", "recoil points 0|1 * 1,1,1,1"}) {
        EXPECT_NO_THROW(Interpret(line)) << line;
    }
    // `Interpret` turns an `InvalidNumber` into a logged error, which the check for exceptions
    // above can't notice.
    EXPECT_THAT(TakeErrors(), ::testing::IsEmpty());
}

// Only the presence of an argument counts, not its value: "enable_log 0" raises the filter to
// errors, and "enable_log" without an argument lets ordinary lines through again.
TEST_F(GmCommandsTest, HidesLogUntilItIsEnabledAgain) {
    Interpret("enable_log 0");
    Debug::Log("hidden");
    Interpret("enable_log");
    EXPECT_THAT(TakeLog(), ::testing::Not(::testing::Contains("hidden")));
}

TEST_F(GmCommandsTest, CallsScriptsAndChannel) {
    // Replaces the host application with one that records calls, so that "login 2" can be checked
    // without a real login.
    FakeHost& host = UseService<HostApplication, FakeHost>();
    Interpret("url HTTP://a ws://B");  // The script's `ChangeCurrentServerInfo` logs the server.
    Interpret("endguide");             // The script's `GuideManager.SaveAllPass` logs "all passed".
    Interpret("login 2");              // Calls the host application.
    Interpret("url nowhere");          // Only logs a warning, because there is no server of the type "nowhere".
    // The log also contains a line from `Interpret` for each command, so only the expected lines
    // are looked for. `NameKey` is empty because "url" with two addresses fills in nothing but
    // these.
    EXPECT_THAT(TakeLog(),
                ::testing::IsSupersetOf({HasSubstr(R"({"NameKey":"","ServerUrl":"http://a","ChatUrl":"ws://b",)"),
                                         HasSubstr("all passed")}));
    EXPECT_EQ(host.TakeCalls().size(), 1u);
    EXPECT_EQ(TakeWarnings().size(), 1u);
}

}  // namespace Quillory::Gm
