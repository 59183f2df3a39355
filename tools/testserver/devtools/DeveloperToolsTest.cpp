/*
 * Runs the developer console, its commands and the on-screen developer panels inside a started
 * game and checks what they cause. A typed line goes through DebugConsole::ExecuteCommand and then
 * either becomes a message on a connection of NetManager, or changes something inside the client.
 * For the first kind, a TestPeer plays the server, and the helpers of the fixture collect and
 * decode what reaches it. For the second kind, a condition is checked before and after the line.
 * The game or battle has to be started first, and a peer connected after that, before a command
 * can be observed. Warnings, errors and log lines are taken from records that each reading
 * empties, so the order of those readings matters.
 */
#include "assets/Bundles.h"
#include "battle/AISwitchComponent.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/UtilState.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/movement/input/ViewRotationSpeeds.h"
#include "battle/weapons/OperatorController.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "battle/weapons/aiming/ScreenAimingComponent.h"
#include "battle/weapons/camera/GyroAnimationController.h"
#include "core/Settings.h"
#include "core/managers/Manager.h"
#include "devtools/console/UIDebugConsole.h"
#include "devtools/gm/GmCommands.h"
#include "devtools/gm/Sample.h"
#include "devtools/testtools/Hud.h"
#include "engine/application/Screen.h"
#include "engine/files/Preferences.h"
#include "engine/input/Keyboard.h"
#include "engine/render/Camera.h"
#include "engine/shapes/ShapeDrawer.h"
#include "engine/time/Time.h"
#include "engine/ui/testing/UIDriver.h"
#include "net/MessagePacker.h"
#include "net/NetManager.h"
#include "net/testing/TestPeer.h"
#include "platform/http/testing/TestWebServer.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Common.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/Lobby.h"
#include "protocol/messages/Match.h"
#include "protocol/messages/Team.h"
#include "protocol/pool/ProtoFactory.h"
#include "testserver/testing/SampleBattleTest.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

using namespace PbProtocol;

class DeveloperToolsTest : public SampleBattleTest {
protected:
    // The members are ready when this body runs, so the address of the web server is known here.
    // It goes into the settings before a test calls StartGame or EnterBattle, so the game starts
    // with it.
    DeveloperToolsTest() {
        network.Put("check_internet", "1");
        Settings::Set("developer-network", network.Url());
    }
    // The client and the peer share one thread, so the peer has to be polled between frames until
    // the connection is secured. A failed ASSERT leaves only this function, not the test that
    // called it.
    void Connect(TestPeer& peer, EServiceType service) {
        NetManager::Instance().ConnectServer(service, "127.0.0.1", peer.link->port, EProtocolType_Tcp);
        ASSERT_TRUE(RunUntil([&] {
            peer.Poll(clock.Steady());
            return peer.secured;
        }));
        RunFrames(3);
    }
    /// Executes the lines in the console and returns the messages that the service receives.
    std::vector<TestPeer::Frame> Received(TestPeer& peer, EServiceType service, const std::vector<std::string>& lines) {
        // The message with this ID is sent after the commands on the same connection. TCP keeps
        // the order, so once it arrives, everything that the commands sent has arrived too. That
        // is how a command that sends nothing gives an empty result instead of a long wait.
        constexpr int kLast = 999;
        for (const std::string& line : lines) DebugConsole::ExecuteCommand(line);
        NetManager::Instance().SendData(kLast, "", service);
        // This is EXPECT and not ASSERT because GoogleTest allows fatal assertions only in
        // functions that return void.
        EXPECT_TRUE(RunUntil([&] {
            peer.Poll(clock.Steady());
            return !peer.frames.empty() && peer.frames.back().id == kLast;
        }));
        // This removes the closing message and anything else with an ID up to 999, such as
        // messages that no command caused. The IDs that the tests expect start at 65539, so they
        // stay.
        std::erase_if(peer.frames, [](const TestPeer::Frame& frame) { return frame.id <= kLast; });
        // The exchange leaves the peer with an empty list. Otherwise the next call would return
        // these messages again.
        return std::exchange(peer.frames, {});
    }
    // The ID of the player is set after the start of the game and before any command runs.
    // 5000000000 doesn't fit into 32 bits, whose largest unsigned value is 4294967295, so a
    // command that cuts the ID short fails the comparison of the fields.
    void StartGameConnectedTo(TestPeer& peer, EServiceType service) {
        StartGame();
        Battle().localPlayerId = 5'000'000'000;
        Connect(peer, service);
    }
    /// A line for the console, and the message that it should send. In `fields`, 5000000000 is the player's ID.
    struct SentCommand {
        std::string line;
        int id;
        // A reference to the schema, which has to outlive the case. The type doesn't follow from
        // the ID: C2LobbyEndTask, for example, is used with 983204, 983205 and 983267.
        const MessageType& type;
        std::string fields;
    };
    // Each line is sent and collected on its own, so a missing message and a surplus one both show
    // up as a wrong count. The count is an ASSERT because frames[0] doesn't exist in an empty
    // list; the remaining cases are then skipped. The body is decoded with the expected type,
    // whatever ID it came with.
    void ExpectMessages(TestPeer& peer, EServiceType service, const std::vector<SentCommand>& cases) {
        for (const auto& [line, id, type, fields] : cases) {
            const auto frames = Received(peer, service, {line});
            ASSERT_EQ(frames.size(), 1u) << line;
            EXPECT_EQ(frames[0].id, id) << line;
            const AnyMessage message = MessagePacker::UnpackMessage(frames[0].body, type);
            EXPECT_EQ(ToText(type, message.Get()), fields) << line;
        }
    }
    /// A line for the console, and a condition that should only be true after it.
    struct LocalCommand {
        std::string line;
        std::function<bool()> isDone;
    };
    // The check before the command proves that the command caused the change. The cases run in
    // order on the same state, so a case may build on an earlier one, and a condition that already
    // holds at the start counts as a failure.
    static void ExpectChanges(const std::vector<LocalCommand>& cases) {
        for (const auto& [line, isDone] : cases) {
            EXPECT_FALSE(isDone()) << line;
            DebugConsole::ExecuteCommand(line);
            EXPECT_TRUE(isDone()) << line;
        }
    }
    /// Returns whether a line with this text was logged since the last call.
    bool Logged(const std::string& part) {
        // Taking the log empties it, even of lines that don't match. A second call for the same
        // line therefore returns false.
        return std::ranges::any_of(TakeLog(), [&](const std::string& line) { return line.find(part) != line.npos; });
    }
    /// Decodes the commands for the battle server among these messages.
    static std::vector<std::string> BattleCommands(const std::vector<TestPeer::Frame>& frames) {
        constexpr int kCommand = 65575;
        std::vector<std::string> commands;
        // Messages with other IDs are skipped, since their bodies don't follow the schema of
        // C2BattleCommand.
        for (const TestPeer::Frame& frame : frames) {
            if (frame.id == kCommand)
                commands.push_back(
                    ToText(*MessagePacker::UnpackMessage(frame.body, C2BattleCommand::Schema).As<C2BattleCommand>()));
        }
        return commands;
    }
    /// Returns the first control whose text starts like this, or null.
    static const GuiControl* Control(std::string_view start) {
        // The result points into the current list of controls, so look the control up again after
        // running frames instead of keeping the pointer.
        const auto found = std::ranges::find_if(
            Gui::Controls(), [&](const GuiControl& control) { return control.text.starts_with(start); });
        return found == Gui::Controls().end() ? nullptr : &*found;
    }

    TestWebServer network;
    // The driver gets a way to advance the game by one frame, so that it can let the interface
    // react to its input.
    UIDriver ui{[this] { RunFrames(1); }};
};

TEST_F(DeveloperToolsTest, ErrorTurnsButtonOfConsoleRed) {
    StartGame();
    EXPECT_EQ(need(Control("Open Console"), "button").textColor, Color::White());
    Debug::LogError("trouble");
    TakeErrors();
    // The overlay needs another frame to show the new colour, and the button is then looked up
    // again.
    RunFrames(1);
    EXPECT_EQ(Control("Open Console")->textColor, (Color{1, 0, 0}));
    EXPECT_TRUE(Control("FPS:") && Control("LobbyId:0") && Control("Time:20")) << "the time starts with the year";
}

TEST_F(DeveloperToolsTest, OpenConsoleHidesEverythingElse) {
    StartGame();
    const Camera& main = need(UIManager::LobbyCamera(), "camera");
    // Each bit of the mask stands for a layer that the camera of the windows draws.
    const auto drawnLayers = [] { return std::popcount(UIManager::UICamera()->cullingMask); };

    ASSERT_TRUE(ui.TapControl("Open Console"));
    RunFrames(2);
    // All three have to be false: the camera of the lobby is off, the button of the console is
    // gone, and a tap on a button of the lobby finds nothing to press.
    EXPECT_FALSE(main.Enabled() || Control("Open Console") || ui.Tap("LobbyWindow/About"));
    EXPECT_TRUE(Manager::Get<UIManager>()->ContainWindow("DebugPanelUI"));
    EXPECT_EQ(drawnLayers(), 1) << "only that of the console";

    ASSERT_TRUE(ui.Tap("Window - DebugConsole/open/menu/hide_btn"));
    RunFrames(2);
    EXPECT_TRUE(main.Enabled() && !Manager::Get<UIManager>()->ContainWindow("DebugPanelUI"));
    EXPECT_EQ(drawnLayers(), 5);
}

TEST_F(DeveloperToolsTest, ReturnKeyAndButtonExecuteTypedCommand) {
    StartGame();
    ASSERT_TRUE(ui.TapControl("Open Console"));
    RunFrames(2);
    const std::string input = "Window - DebugConsole/open/cmd_com/input_text";

    // The space in front and the capital letters are deliberate: the console has to accept the
    // line all the same. The Return key takes effect in the next frame.
    ASSERT_TRUE(ui.Type(input, " TimeScale 0.5"));
    Keyboard::Press(KeyCode::Return);
    RunFrames(1);
    EXPECT_EQ(Time::TimeScale(), 0.5f);

    ASSERT_TRUE(ui.Type(input, "testexception"));
    ASSERT_TRUE(ui.Tap("Window - DebugConsole/open/cmd_com/send_btn"));
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre(::testing::HasSubstr("test exception please ignore")));
}

TEST_F(DeveloperToolsTest, OverlayAcceleratesMovementAndChangesResolution) {
    StartGame();
    Hud& overlay = *SceneObject::FindObjectOfType<Hud>();
    overlay.m_IsShowPanel = true;
    // The second argument is the height as a fraction of the width.
    overlay.StartCoroutine(Hud::ChangeScreenResolution(1000, 0.5f));
    // The change runs in a coroutine, so the request is checked a few frames later. A width of
    // 1000 times 0.5 gives a height of 500.
    RunFrames(2);
    EXPECT_EQ(Screen::RequestedResolution(), (Resolution{1000, 500}));

    constexpr const char* kAccelerate = "加速";
    // The overlay draws these controls only while its panel is shown, so "Hide" has to come last.
    ASSERT_TRUE(ui.TapControl(kAccelerate) && ui.TapControl("Hide"));
    EXPECT_TRUE(OperatorControllerNew::Instance().moveAccelerateEnabled && !overlay.m_IsShowPanel);
}

// The arguments differ from each other so that the text shows which one lands in which field. This
// matters where the order changes: "addgold 7 8 9" puts 8 into adState and 9 into exclusiveId, and
// "gmleague 7 8 9" puts 8 into winNum and 9 into failNum.
TEST_F(DeveloperToolsTest, LobbyCommandsSendTheirMessages) {
    TestPeer lobby(std::make_unique<PeerTcpLink>());
    StartGameConnectedTo(lobby, LobbyService);
    // Some lines also test the parsing. "  AddItem 7 -8 x " has outer spaces, capitals and a
    // surplus word, and still sends 7 and -8. "addexp +7" has a sign. "Gold  5" isn't a command of
    // the client, so the whole line goes to the server in lower case, with both of its spaces.
    ExpectMessages(lobby, LobbyService,
                   {{"addweaponchip 7", 983123, C2LobbyAddWeaponExp::Schema, "weaponId: 7"},
                    {"hangup", 983068, C2LobbyAutoHangUpReceiveReq::Schema, ""},
                    {"  AddItem 7 -8 x ", 983050, C2LobbyAddItemReq::Schema, "itemId: 7 itemNum: -8"},
                    {"addweapon 7", 983193, C2LobbyAddWeapon::Schema, "weaponskinId: 7"},
                    {"addexp +7", 983141, C2LobbyAddPlayerExp::Schema, "exp: 7"},
                    {"pveid 7", 983581, C2LobbySetCurPveIdReq::Schema, "curPveId: 7"},
                    {"addallpskill 7", 983384, C2LobbyAddAllPskillReq::Schema, "count: 7"},
                    {"addchestchip 7", 983197, C2LobbyAddChest::Schema, "count: 7"},
                    {"addchest 7", 983142, C2LobbyAddChest::Schema, "count: 7"},
                    {"endtask 7", 983204, C2LobbyEndTask::Schema, "taskId: 7"},
                    {"gettask 7", 983205, C2LobbyEndTask::Schema, "taskId: 7"},
                    {"endnovicetask 7", 983267, C2LobbyEndTask::Schema, "taskId: 7"},
                    {"refreshtask 7", 983206, C2LobbyRefreshTask::Schema, "weekDay: 7"},
                    {"addgold 7 8 9", 983322, C2LobbyRewardAdShowCompleteReq::Schema,
                     "playerId: 5000000000 sourceType: 7 exclusiveId: 9 adState: 8"},
                    {"addrank 7", 983321, C2LobbyAddBattlePassRank::Schema, "playerId: 5000000000 addNum: 7"},
                    {"wl 7", 983348, Lobby2CGMChangeWeaponLevel::Schema, "level: 7"},
                    {"condtask 7 8", 983349, C2LobbyGMTaskCond::Schema, "condType: 7 addValue: 8"},
                    {"addactivethemescore 7 8", 983367, Lobby2ActiveThemeScoreAdd::Schema,
                     "playerId: 5000000000 themeIndex: 7 addScore: 8"},
                    {"gmleague 7 8 9", 983397, Lobby2CLeagueGM::Schema, "cfgId: 7 failNum: 9 winNum: 8"},
                    {"allmap 2", 983190, Lobby2COpenAllMap::Schema, "isOpen: true"},
                    {"Gold  5", 983046, C2LobbyCommand::Schema, R"(command: "gold  5")"}});
}

TEST_F(DeveloperToolsTest, CommandsForAccountsAndFriendsSendTheirMessages) {
    TestPeer lobby(std::make_unique<PeerTcpLink>());
    StartGameConnectedTo(lobby, LobbyService);
    // Arguments are put into lower case too, so "bind A b" sends "a". "addzan" and "applaud" share
    // the ID 983233, but "addzan 7 u" uses the player as the sender, while "applaud 7 8" names
    // both sides.
    ExpectMessages(
        lobby, LobbyService,
        {{"bind A b", 983048, C2LobbyBindAccountReq::Schema, R"(userCurUnique: "a" userBindUnique: "b")"},
         {"change a b", 983063, C2LobbyChangeAccountReq::Schema, R"(userCurUnique: "a" userChangeUnique: "b")"},
         {"getplayerinfo 6000000000", 983230, OthersAndRedisGerPlayerAllInfoReq::Schema,
          "targetPlayerId: 6000000000 selfPlayerId: 5000000000"},
         {"addzan 7 u", 983233, LobbyPlayerSocialData::Schema,
          R"(playerId: 5000000000 targetPlayerId: 7 userUnique: "u" applaudNum: 1)"},
         {"applaud 7 8", 983233, LobbyPlayerSocialData::Schema, "playerId: 7 targetPlayerId: 8 applaudNum: 1"},
         {"addfaveranum 7 8", 983382, AddFavorabilityData::Schema, "friendId: 7 addValue: 8"},
         {"zx 7", 983059, C2LobbyDeleteAccountReq::Schema, "playerId: 7"},
         {"tf find 7 n", 983156, FriendData::Schema, R"(playerId: 7 userName: "n")"},
         {"tf add 7 u", 983145, FriendData::Schema, R"(playerId: 7 userUnique: "u")"},
         {"tf addres 7 8", 983148, FriendRet::Schema, "retCode: 7 friendData {playerId: 8}"},
         {"tf push", 983158, EmptyMsg::Schema, ""},
         {"tf pushtemp 7", 983160, FriendDataList::Schema, "friendDataList {playerId: 7}"},
         {"tf del 7", 983151, FriendData::Schema, "playerId: 7"}});
    // The matcher covers the whole list, so this also proves that no other line above logged an
    // error.
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("8")) << "should log the friend of \"tf addres 7 8\"";
}

TEST_F(DeveloperToolsTest, CommandsForTeamsAndMatchesSendTheirMessages) {
    TestPeer lobby(std::make_unique<PeerTcpLink>());
    StartGameConnectedTo(lobby, LobbyService);
    // "entermap 7 1 2 3 4" takes the scene and then at most three weapons, so the 4 is dropped. In
    // "tm invires 6 7 u", the 6 becomes retCode, while lobbyId and sceneTblId don't come from the
    // line. "tm updateteam 7 8" puts 7 into retCode and 8 into sceneTblId.
    ExpectMessages(lobby, LobbyService,
                   {{"entermap 7 1 2 3 4", 983047, C2LobbyStartBattleReq::Schema,
                     "sceneTblId: 7 pveWeaponIds: 1 pveWeaponIds: 2 pveWeaponIds: 3"},
                    {"cancel", 131075, Lobby2MatchCancleMatchReq::Schema, "playerId: 5000000000"},
                    {"tm invi 7 u", 983165, TeamerReq::Schema, R"(teamerData {playerId: 7 userUnique: "u"})"},
                    {"tm invires 6 7 u", 983168, TeamDataRet::Schema,
                     R"(teamerDatas {playerId: 7 userUnique: "u" lobbyId: 2588681} sceneTblId: 18 retCode: 6)"},
                    {"tm kick 7 u", 983170, TeamerReq::Schema, R"(teamerData {playerId: 7 userUnique: "u"})"},
                    {"tm quit 7 u", 983172, TeamerReq::Schema, R"(teamerData {playerId: 7 userUnique: "u"})"},
                    {"tm updateteamer 7 8", 983181, TeamerReq::Schema, "retCode: 7 teamerData {status: 8}"},
                    {"tm updateteam 7 8", 983182, TeamData::Schema, "sceneTblId: 8 retCode: 7"},
                    {"tm startmatch", 983179, TeamerReq::Schema, ""}});
}

TEST_F(DeveloperToolsTest, BattleCommandsSendTheirMessages) {
    TestPeer battle(std::make_unique<PeerTcpLink>());
    StartGameConnectedTo(battle, BattleService);
    // Several lines share the message 65575 and differ in its text and parameters. "acw 7 8"
    // passes on only the 7, whereas "adp" and "acpx" pass on both numbers, and "addhp" travels
    // under the name "hp".
    ExpectMessages(battle, BattleService,
                   {{"wd 7 8", 65613, C2BattleWatchAdReq::Schema, "playerId: 5000000000 sceneId: 8 sourceType: 7"},
                    {"tgoal 7 8", 65589, C2BattleFootballGoalReq::Schema, "playerIndex: 7 doorCamp: 8"},
                    {"adp 7 8", 65575, C2BattleCommand::Schema, R"(command: "adp" param1: 7 param2: 8)"},
                    {"acw 7 8", 65575, C2BattleCommand::Schema, R"(command: "acw" param1: 7)"},
                    {"acpx 7 8", 65575, C2BattleCommand::Schema, R"(command: "acpx" param1: 7 param2: 8)"},
                    {"addhp 7", 65575, C2BattleCommand::Schema, R"(command: "hp" param1: 7)"},
                    {"cw 7 8", 65539, C2BattleActorChangeWeaponReq::Schema, "weaponSkinId: 8 actorIndex: 7"},
                    {"sta 7 8 9", 65582, C2BattleSelectAreaReq::Schema, "followIndex: 9 selectIndex: 8 index: 7"},
                    {"cca 7 8 9", 65608, C2BattleCancelAreaReq::Schema, "followIndex: 9 selectIndex: 8 index: 7"}});
}

TEST_F(DeveloperToolsTest, InvalidCommandsSendNothing) {
    TestPeer lobby(std::make_unique<PeerTcpLink>());
    StartGameConnectedTo(lobby, LobbyService);
    // Warnings from the start of the game are dropped here, so that the count below covers only
    // the four lines.
    TakeWarnings();
    // Too few words, too many words or an unknown second word give one warning per line.
    const std::vector<std::string> withWrongWords = {"additem 7", "pveid 7 8", "tm invi 7", "tf finder 7"};
    EXPECT_THAT(Received(lobby, LobbyService, withWrongWords), ::testing::IsEmpty());
    EXPECT_EQ(TakeWarnings().size(), withWrongWords.size());

    // Here the number of words is right, but a value isn't a valid number, which gives one error
    // per line. The two spaces in "additem  1" make the first argument empty, 2147483648 is one
    // more than the largest 32-bit int, and the last line has a number of 16000 digits.
    const std::vector<std::string> withInvalidNumbers = {"additem x 1", "additem  1", "addexp 2147483648", "zx 1.5",
                                                         "entermap 1 " + std::string(16'000, '9')};
    EXPECT_THAT(Received(lobby, LobbyService, withInvalidNumbers), ::testing::IsEmpty());
    EXPECT_EQ(TakeErrors().size(), withInvalidNumbers.size());
}

TEST_F(DeveloperToolsTest, CommandsChangeBotsAndControlsInBattle) {
    ASSERT_TRUE(EnterBattle());
    // "setpanrange" needs such a component in the scene to act on.
    auto& pan = SceneObject::Create("Pan").AddComponent<GyroAnimationController>();
    OperatorControllerNew& aim = OperatorControllerNew::Instance();
    // This refers to the live data of the weapon, not to a copy, so the conditions below see what
    // the commands change.
    const auto& recoil = LocalPlayer().screenAimingComponent()->recoilCurveData.recoilPointDatas;
    // The first line is chosen from the current state so that it always flips the switch, and
    // `was` keeps the value from before. The two recoil lines depend on their order: the first
    // sets the values of the points to 7, the second adds 2 to y only, so yMax becomes 9 and xMax
    // stays 7.
    ExpectChanges(
        {{AISwitches().Switch ? "airdrop 2" : "airdrop 1",
          [was = AISwitches().Switch] { return AISwitches().Switch != was; }},
         {"move 0", [] { return AISwitches().StopMove; }},
         {"shownode 1", [] { return AISwitches().ShowNode; }},
         {"shoot yes", [] { return !AISwitches().CanShoot; }},
         {"autobattle yes", &IsAutoBattle},
         {"inputparkour 0", [] { return !LocalPlayer().inputComponent()->isContinuous; }},
         {"setpanrange 12", [&] { return pan.m_fAngleRange == 12; }},
         {"camsmooth 1 2 x 4",
          [&] {
              // "camsmooth" stops at the first invalid value: 1 and 2 are applied, and the 4 after
              // "x" isn't. "inputm" below differs: it passes over its "x" without an error and
              // still applies the 3.
              return aim._Smoothing == 1 && Runtime::State<ViewRotationSpeeds>().RotSpeedX_ == 2 &&
                     aim._RotInitLen != 4;
          }},
         {"inputm 5 x 3", [&] { return OperatorController::Instance().M == 5 && aim.Mmin < 1 && aim.Mmax == 3; }},
         {"recoil points 0|1 # 7,7,7,7", [&] { return recoil.at(1).yMax == 7; }},
         {"recoil all y + 2", [&] { return recoil.at(1).yMax == 9 && recoil.at(1).xMax == 7; }}});
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre(::testing::HasSubstr("'x'"))) << "from \"camsmooth\"";
}

TEST_F(DeveloperToolsTest, CommandsChangeGraphicsInBattle) {
    ASSERT_TRUE(EnterBattle());
    // Culling has to be on beforehand, or "camera 0" would have nothing to change.
    SharedWithScripts().openOcclusionCulling = true;
    ExpectChanges({{"drawc", [] { return ShapeDrawer::DebugOnce(); }},
                   {"camera 0", [] { return !SharedWithScripts().openOcclusionCulling; }},
                   {"meshanim 1",
                    [] {
                        return PVE2GamePlayConstant::Get().ShaderAnimatorFlagControl &&
                               !PVE2GamePlayConstant::Get().MonsterUseShaderAnimator;
                    }},
                   {"setscreen 540", [] {
                        // The argument is the height: 540 gives 960 by 540, a ratio of 16 to 9.
                        // The command also sets the fixed time step to 0.05 seconds, which is 20
                        // steps per second.
                        return Screen::RequestedResolution() == Resolution{960, 540} && Time::FixedDeltaTime() == 0.05f;
                    }}});
    // DebugOnce returns a reference to a flag that "drawc" has set. It is cleared so that it
    // doesn't outlast the check.
    ShapeDrawer::DebugOnce() = false;
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("Screen.SetScaleScreenResolution(960,540)"));
}

TEST_F(DeveloperToolsTest, CommandsChangeScriptsAndSavedDataInBattle) {
    ASSERT_TRUE(EnterBattle());
    // These script functions only record their calls in the globals `passed` and `chosen`, which
    // the conditions for "endguide" and "url" read.
    Eval(
        "GuideManager = {SaveAllPass = function() passed = true end} function ChangeCurrentServerInfo(text) chosen = "
        "text end");
    const std::string player = std::to_string(Battle().localPlayerId);
    // The key ends with the ID of the player. Something has to be stored under it, because
    // "clearskin" is checked by the text becoming empty.
    Preferences::SetString("SkinShowNewTips" + player, "1&2:0|");
    TakeLog();
    // "allmap 1" sets a value in the scripts, unlike "allmap 2", which sends a message to the
    // lobby. The second "url" line gives both addresses itself, and they arrive in lower case. The
    // condition of "logtextpool" empties the log when it runs before the command, so only new
    // lines count after it.
    ExpectChanges(
        {{"allmap 1", [] { return Eval("return Util.isAllMap") == "true"; }},
         {"setreleasetime 7.5", [] { return Bundles::releaseTime() == 7.5; }},
         {"clearskin", [&] { return Preferences::GetString("SkinShowNewTips" + player).empty(); }},
         {"changenoviceday 3", [&] { return Preferences::GetInt("GM_NoviceTaskDay" + player) == 3; }},
         {"maprefresh", [] { return Preferences::GetString("gameModel2") == "2"; }},
         {"url dev", [] { return Eval("return chosen").find("127.0.0.1:9000") != std::string::npos; }},
         {"url A:1 B:2",
          [] { return Eval("return chosen").find(R"("ServerUrl":"a:1","ChatUrl":"b:2")") != std::string::npos; }},
         {"endguide", [] { return Eval("return passed") == "true"; }},
         {"logtextpool", [&] { return Logged("Bucket-0"); }}});
}

TEST_F(DeveloperToolsTest, CommandsWithInvalidValuesLogErrors) {
    StartGame();
    for (const char* line : {"setscreen 0", "timescale nan", "login 2"}) DebugConsole::ExecuteCommand(line);
    using ::testing::HasSubstr;
    // The errors come in the order of the lines. The first two quote the refused value.
    EXPECT_THAT(TakeErrors(),
                ::testing::ElementsAre(HasSubstr("'0'"), HasSubstr("'nan'"), HasSubstr("CallSdk error:")));
}

TEST_F(DeveloperToolsTest, CommandsOfToolsRunDuringBattleAndLogCanBeHidden) {
    ASSERT_TRUE(EnterBattle());
    // Most of these lines only have to run without trouble. "enable_log 0" has to be the last,
    // since it hides the log.
    for (const char* line :
         {"snapshotmemory", "dumpprofile", "logcsp", "logassetspool", "logbundlespool", "setbundles", "logprotopool",
          "logbytebufferpool", "texturelevel 1", "setweather 0", "ping 80", "enable_log 0"}) {
        DebugConsole::ExecuteCommand(line);
    }
    RunFrames(1);
    // The file comes from "snapshotmemory".
    EXPECT_THAT(Files::List(Folders::PersistentData()), ::testing::Contains(::testing::EndsWith(".snap")));

    // "enable_log 0" has hidden the log, until "enable_log" shows it again.
    TakeLog();
    DebugConsole::ExecuteCommand("enable_log");
    // "enable_log" leaves no line with "GM" itself. This check also empties the log, so the line
    // found below can only come from "logcsp".
    EXPECT_FALSE(Logged("GM"));
    DebugConsole::ExecuteCommand("logcsp");
    EXPECT_TRUE(Logged("GM"));
}

TEST_F(DeveloperToolsTest, PanelControlsBattleOnceEnabled) {
    constexpr const char *kMatchInformation = "对局信息", *kStartAutoBattle = "托管AI", *kStopAutoBattle = "关闭托管AI",
                         *kEnemies = "敌方：", *kDie = "自己死亡", *kLeaveBattle = "退出战斗";
    ASSERT_TRUE(EnterBattle());
    // The panel is off by default, and nothing else draws such controls during a battle.
    EXPECT_THAT(Gui::Controls(), ::testing::IsEmpty());

    // Developers enable the `Sample` component to see the panel. The Alt key frees the cursor.
    SceneObject::FindObjectOfType<Sample>()->SetEnabled(true);
    Keyboard::Press(KeyCode::LeftAlt);
    RunFrames(2);
    ASSERT_TRUE(ui.TapControl(kMatchInformation) && ui.TapControl(kStartAutoBattle));
    RunFrames(1);
    // Once the AI plays for the player, the panel offers the text for stopping it instead.
    EXPECT_TRUE(IsAutoBattle() && Control(kStopAutoBattle));
    EXPECT_THAT(Gui::Controls().back().text, ::testing::HasSubstr(kEnemies));

    // Two of the buttons send commands to the battle server. So does the console, with up to two parameters. Only
    // "time" and "atime" are commands for the lobby server. During a pause, the client sends nothing else.
    Battle().SetPause(true);
    TestPeer battle(std::make_unique<PeerTcpLink>());
    Connect(battle, BattleService);
    // The taps come before the call of Received, but their messages travel on the same connection
    // ahead of its closing message. They are therefore collected too, and stand before that of
    // "god".
    ASSERT_TRUE(ui.TapControl(kDie) && ui.TapControl(kLeaveBattle));
    // "god 1 2 3" keeps only its first two numbers. "time" and "atime" go to the lobby, so they
    // must not appear in this list.
    EXPECT_THAT(BattleCommands(Received(battle, BattleService, {"god 1 2 3", "time 5", "atime"})),
                ::testing::ElementsAre(R"(command: "hp" param1: -5000)", R"(command: "endmap")",
                                       R"(command: "god" param1: 1 param2: 2)"));
}

TEST_F(DeveloperToolsTest, ClosedConsoleShowsHudUnlessBattleIsPaused) {
    ASSERT_TRUE(EnterBattle());
    // The HUD is looked up once, while it is shown, so that all checks below look at the same
    // object.
    const SceneObject& hud = need(SceneObject::Find("GameHud(Clone)"), "HUD");
    UIDebugConsole& console = *DebugConsole::instance()->mainUI;

    // Despite its name, `OckMinimizeCom` opens the console.
    console.OckMinimizeCom();
    EXPECT_FALSE(hud.ActiveSelf());
    // The pause is set while the console is open, because its state at the moment of closing
    // decides whether the HUD comes back.
    Battle().SetPause(false);
    console.OckClose();
    EXPECT_TRUE(hud.ActiveSelf());

    console.OckMinimizeCom();
    EXPECT_FALSE(hud.ActiveSelf());
    // With the battle paused, closing the console must leave the HUD hidden.
    Battle().SetPause(true);
    console.OckClose();
    EXPECT_FALSE(hud.ActiveSelf());
}

}  // namespace Quillory
