/*
 * Tests the functions that scripts reach through `Util`, partly by evaluating Lua and partly by
 * calling the C++ functions directly. A test first sets up the shared state that the functions
 * read, such as `VersionUpdateUtil`, `Application::Current()` and the settings, or replaces a
 * service with a fake through `UseService`. It then checks returned values, the calls that a fake
 * recorded, or logged errors. Results that arrive through a callback go to the Lua function
 * `Hear`, and `Heard` fetches them. Functions that need time to pass only answer while the test
 * runs frames.
 */
#include "assets/update/VersionUpdateUtil.h"
#include "core/Settings.h"
#include "core/lua/ScriptTest.h"
#include "core/managers/GlobalConst.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/application/Application.h"
#include "engine/application/Screen.h"
#include "platform/device/Country.h"
#include "platform/device/WebViewObject.h"
#include "platform/probe/PingIPAddressManager.h"
#include "platform/telemetry/TelemetryServices.h"
#include "platform/telemetry/TelemetrySources.h"
#include "platform/testing/FakeServices.h"
#include "script/DeviceFunctions.h"
#include "script/GameFlow.h"
#include "script/VersionQueries.h"

namespace Quillory {

class PlatformFunctionsTest : public ScriptTest {
protected:
    // `Hear` appends to a global string, so a test sees how often and in which order callbacks
    // ran. `tostring` turns a missing argument into "nil", which makes a call without arguments
    // visible too.
    PlatformFunctionsTest() {
        InitManagers<CoroutineManager, LuaManager, PingIPAddressManager>();
        Start("heard = '' function Hear(text) heard = heard .. tostring(text) end");
    }
    // Empties the collected text as well, so each expectation covers only what was heard since the
    // previous call.
    std::string Heard() { return Eval("local text = heard heard = '' return text"); }

    // The expected answer whenever the host can't or mustn't be asked for the country.
    static constexpr const char* kUnknownCountry = "IVC";
};

TEST_F(PlatformFunctionsTest, PrefersVersionFileOfServer) {
    // Values that the server's file lacks come from the stored file, then from the file in the package.
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    // `BBSUrl` is in all three files, `NoticeUrl` in two and `AppId` only in the package, so each
    // expected value checks one step of the fallback.
    update.ServerVersionData = {.BBSUrl = "server"};
    update.PersistentData = {.BBSUrl = "stored", .NoticeUrl = "stored"};
    update.StreamingVersionData = {
        .AppVersion = "1.2.3.4", .BBSUrl = "package", .NoticeUrl = "package", .AppId = "package"};
    ExpectValues({{"Util.GetBBSUrl()", "server"}, {"Util.GetNoticeUrl()", "stored"}, {"Util.GetAppId()", "package"}});
}

TEST_F(PlatformFunctionsTest, ListsServers) {
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    const ServerItemData server{.NameKey = "n", .ServerUrl = "s", .ChatUrl = "c", .ServerID = "1"};
    update.PersistentData.ServerTypeMap = {{"dev", {"dev", {server}}}};
    // The whole text is compared, so the order of the fields matters. Fields without a value, here
    // `NoticeUrl` and `QuilloryAppID`, must appear as empty strings.
    EXPECT_EQ(GetServerInfo("dev"), R"({"ServerType":"dev","ServerInfoList":[{"NameKey":"n","ServerUrl":"s",)"
                                    R"("ChatUrl":"c","ServerID":"1","NoticeUrl":"","QuilloryAppID":""}]})");
    // An unknown type gives an empty result rather than nil, for which `#` would raise a Lua
    // error.
    EXPECT_EQ(Eval("return #Util.GetServerInfo('x')"), "0");

    // The "CDN" entry wins although the request names "dev" and the stored list still contains
    // that type.
    update.TotalServerTypeMap["CDN"] = {"CDN"};
    EXPECT_EQ(GetServerInfo("dev"), R"({"ServerType":"CDN","ServerInfoList":[]})")
        << "should prefer a complete list that was downloaded separately";
}

TEST_F(PlatformFunctionsTest, PlayersSeeVersionOfGameAndResources) {
    const VersionData version{.AppVersion = "1.2.3.4", .SourceVersion = "5.6.7.8", .IOSTsEnv = "1"};
    VersionUpdateUtil::Get().StreamingVersionData = version;
    // Filling `StreamingVersionData` isn't enough: the version stays nil until `GlobalConst` has
    // its `versionData`.
    ExpectValues({{"Util.GetVersion()", "nil"}, {"Util.CheckIOSTSEnv()", "false"}});
    Application::Current().platform = Platform::IPhone;
    Runtime::State<GlobalConst>().versionData = std::make_shared<VersionData>(version);
    ExpectValues({{"Util.GetVersion()", "1.2.3.8"}, {"Util.CheckIOSTSEnv()", "true"}});
}

TEST_F(PlatformFunctionsTest, MissingDataIsEmpty) {
    ExpectValues({{"#Util.GetSceneList()", "0"}, {"Util.GetNotice('', 1)", "nil"}, {"Util.IsK8sVersion()", "false"}});
}

TEST_F(PlatformFunctionsTest, VersionFileIsInFolderOfPlatformSetting) {
    Application::Current().platform = Platform::IPhone;
    EXPECT_EQ(GetUrl_VersionFile("u/", "1", "f"), "u/Version/Android/1/f") << "should not depend on the device";
}

TEST_F(PlatformFunctionsTest, MissingNoticesAreReportedAfterTwoSeconds) {
    Eval("Util.StartGetNoticeCoroutine(Hear, '', 1)");
    constexpr int kFramesPerSecond = 30;
    // Runs 59 frames, one short of two seconds, so nothing may have been reported yet. The ten
    // frames below leave some room for the exact frame of the report.
    RunFrames(2 * kFramesPerSecond - 1);
    EXPECT_EQ(Heard(), "");
    RunFrames(10);
    EXPECT_EQ(Heard(), "nil");
}

TEST_F(PlatformFunctionsTest, ReturningToUpdateEndsScripts) {
    BackToVersionUpdate();
    // Asks `Manager` instead of evaluating a script, because the manager that runs the scripts is
    // what must be gone.
    EXPECT_FALSE(Manager::Get<LuaManager>());
}

TEST_F(PlatformFunctionsTest, PhonesHaveNames) {
    // Other devices keep the name of their model, and "0" stands for an unknown one.
    for (const auto& [model, name] :
         {std::pair("iPhone10,3", "iPhoneX"), {"iPhone6,2", "iPhone5s"}, {"PC", "PC"}, {"", "0"}}) {
        // The model changes between calls, so `GetClientInfo` has to read it each time instead of
        // keeping its first answer.
        Application::Current().device.model = model;
        EXPECT_EQ(Eval("return Util.GetClientInfo().phoneType"), name);
    }
}

TEST_F(PlatformFunctionsTest, ReadsIpAddresses) {
    // An IP address consists of four numbers from 0 to 255. Two more numbers may follow, but not one.
    for (const char* text : {"256.1.1.1", "1.2.3", "1.2.3.x", "1.2.3.-4", "1..3.4", "1.2.3.4.5"})
        EXPECT_FALSE(IsIP(text)) << text;
    EXPECT_TRUE(IsIP("10.0.0.1") && IsIP("10.0.0.255.7.8"));
    // The first number ends up in the lowest byte: 1 + 2 * 256 + 3 * 65536 + 4 * 16777216 is
    // 0x04030201.
    EXPECT_EQ(IpAddr2Int("1.2.3.4"), 0x04030201);
    EXPECT_THAT(GetIp("127.0.0.1"), ::testing::ElementsAre("127.0.0.1"));
}

TEST_F(PlatformFunctionsTest, ScriptsKnowWhetherTutorialIsFinished) {
    // The answer comes from the scripts, so the test supplies the global table that the C++
    // function asks.
    Eval("TutorialDataCenter = {IsForceTutFinished = function() return true end}");
    EXPECT_TRUE(IsForceTutorialFinished());
}

TEST_F(PlatformFunctionsTest, LogsReportedExceptions) {
    BuglyReportException("a", "b", "c");
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("a, b, c"));
}

TEST_F(PlatformFunctionsTest, AsksForCountryOnlyOnAndroid) {
    FakeHost& host = UseService<HostApplication, FakeHost>();
    Settings::Set("language", "en");
    host.results = {{"getISO3Country", "SGP"}, {"SDK_INT", 24}};
    // The host would already answer "SGP" here. The unknown country therefore shows that its
    // answer isn't used on other platforms.
    EXPECT_EQ(GetCurrentCountryCode(), kUnknownCountry);
    // The API level of the Android version decides how to ask for the country.
    Application::Current().platform = Platform::Android;
    // 24 and 23 lie on either side of the limit: from 24 on, the country is read through `get`,
    // below that through `locale`.
    for (const auto& [level, call] : {std::pair(24, "get.getISO3Country()"), {23, "locale.getISO3Country()"}}) {
        host.results["SDK_INT"] = level;
        EXPECT_EQ(GetCurrentCountryCode(), "SGP");
        // Only the last call is compared, since the API level is queried from the host too.
        EXPECT_EQ(host.TakeCalls().back(), call);
    }
}

TEST_F(PlatformFunctionsTest, CountryIsUnknownIfHostFails) {
    FakeHost& host = UseService<HostApplication, FakeHost>();
    Settings::Set("language", "en");
    Application::Current().platform = Platform::Android;
    host.failing = {"SDK_INT", "locale"};
    EXPECT_EQ(GetCurrentCountryCode(), kUnknownCountry);
    // Two errors mean that the code carries on after the first failed call, and that no failure
    // reaches the caller as an exception.
    EXPECT_EQ(TakeErrors().size(), 2u) << "should log each failed call";
}

TEST_F(PlatformFunctionsTest, QuittingFirstMovesGameToBackground) {
    FakeHost& host = UseService<HostApplication, FakeHost>();
    Application::Current().platform = Platform::Android;
    Quit();
    // `ElementsAre` also checks the order: the game must leave the screen before the activity is
    // finished.
    EXPECT_THAT(host.TakeCalls(), ::testing::ElementsAre("activity.moveTaskToBack(1)", "activity.finish()"));
}

TEST_F(PlatformFunctionsTest, PostsNamedEventsDespiteUploadMask) {
    VersionUpdateUtil::Get().ServerVersionData.ta_Upload = "0";
    // The telemetry gets the mask through a function, so the test has to connect it to the version
    // data set above.
    Runtime::State<TelemetrySources>().uploadMask = &GetTaUpload;
    // The mask "0" disables all groups of events. The progress step belongs to one, so it isn't posted. Events that
    // scripts post with a number of their own belong to no group.
    Eval(
        "Util.ThinkingAnalyticsLogin('me') Util.PostProgressStepData(1, 2, 'step', '', '') "
        "Util.PostData(101, 'Ann', '4') Util.PostData(7, '', '')");
    const auto& records = Service<CloudLogService>().LastEvents();
    // Of the three events posted, only 101 and 7 remain. The assertion ends the test early if one
    // is missing, because the lines below index the list.
    ASSERT_EQ(records.size(), 2u);
    const EventProperties& first = records[0].properties;
    // Event 101 has a name, event 7 has none.
    EXPECT_EQ(first.Text("eventId"), "ETVT_AccountCreate");
    // The number stays available as the tag when the event has a name. The account is the one from
    // the login, not the 'Ann' passed to `PostData`.
    EXPECT_EQ(first.Text("tagName"), "101");
    EXPECT_EQ(first.Text("accountId"), "me");
    EXPECT_EQ(records[1].properties.Text("eventId"), "7");
}

TEST_F(PlatformFunctionsTest, AlertsMatchPlatform) {
    using enum NativeAlert::Role;
    // A reference to the fake's own list, so it follows alerts as they open and close.
    auto& shown = UseService<NativeDialogs, FakeDialogs>().shown;
    // One alert with a single button, and one with two.
    const std::string both =
        "Util.ShowAlert('t', 'm', 'ok') Util.ShowAlert('t', 'm', 'no', nil, 'yes', function() Hear('yes') end)";
    Eval(both);
    EXPECT_TRUE(shown.empty()) << "should only show alerts on phones";
    // The only button of an alert has the role of the right one.
    const struct {
        Platform platform;
        NativeAlert::Role left, right;
    } cases[] = {{Platform::IPhone, Default, Default}, {Platform::Android, Negative, Positive}};
    for (const auto& [platform, left, right] : cases) {
        Application::Current().platform = platform;
        Eval(both);
        ASSERT_EQ(shown.size(), 2u);
        EXPECT_EQ(shown[0].buttons.at(0).role, right);
        // With two buttons, the left one comes first in the list and the right one second.
        EXPECT_EQ(shown[1].buttons.at(0).role, left);
        // Closes the second alert first. Alerts leave the list when a button is clicked, so the
        // other order would shift the index of the one still open.
        shown[1].buttons.at(1).onClick();
        shown[0].buttons[0].onClick();
        EXPECT_TRUE(shown.empty());
        // Only the 'yes' button has a listener. Reading the text also clears it for the next
        // platform.
        EXPECT_EQ(Heard(), "yes");
    }
}

TEST_F(PlatformFunctionsTest, WritesPageForWebView) {
    // The space in the folder name checks that the page's URL is escaped, while the file itself is
    // written under the plain path.
    Folders::SetPersistentData(Folders::PersistentData() + "/my game");
    Screen::SetSize(1000, 500);
    // Load a page with the title "T" and the text "{0}".
    Eval(
        "view = SceneObject.Create('Web'):AddComponent('WebViewObject') Util.InitWebView(view) "
        "Util.LoadWebView(view, 'T', '{0}')");
    const WebViewState& view = SceneObject::FindObjectOfType<WebViewObject>()->State();
    // Left, top, right and bottom: 33 % and 25 % of the width, 32 % and 28 % of the height.
    EXPECT_THAT(view.margins, ::testing::ElementsAre(330, 160, 250, 140));
    EXPECT_TRUE(view.visible && view.url.ends_with("/my%20game/notice.html"));
    // The braces in the text and in the style sheet must survive, so neither may be taken for a
    // placeholder while the page is put together.
    EXPECT_THAT(*Files::Read(Folders::PersistentData() + "/notice.html"),
                ::testing::EndsWith("20px; }</style><body>{0}</body></html>"));
    Eval("Util.CloseWebView(view)");
    EXPECT_FALSE(view.visible);
}

TEST_F(PlatformFunctionsTest, MissingTutorialVideoEndsImmediately) {
    // The first call has no listener and must simply do nothing. The second must call its listener
    // exactly once.
    Eval("Util.PlayGuideCG(nil) Util.PlayGuideCG(Hear)");
    EXPECT_EQ(Heard(), "nil") << "should call the listener without arguments";
}

TEST_F(PlatformFunctionsTest, SendsOnePingPerAddressAtATime) {
    FakePings& echoes = UseService<PingService, FakePings>();
    // The first listener pings its own address again, which only works if the address is free
    // before the listener runs. The last call must be dropped, because its address is still
    // waiting.
    Eval(
        "Util.PingIP('127.0.0.1', 1, function(text) Util.PingIP('127.0.0.1', 1, Hear) Hear(text) end) "
        "Util.PingIP('10.9.9.9', 1, Hear) Util.PingIP('10.9.9.9', 0, Hear)");
    // The first address answers within the timeout of one second, which is 30 frames. It is then pinged again.
    RunFrames(2);
    echoes.times["127.0.0.1"] = 35;
    // Frame 28 is still before the timeout at frame 30, so only the two answers of the first
    // address may have arrived.
    RunFrames(26);
    const std::string answer = R"({"IP":"127.0.0.1","Ping":35,"Timeout":false})";
    EXPECT_EQ(Heard(), answer + answer);
    // Frame 32 is past the timeout. One message is expected, since the listener of the dropped
    // ping is never called.
    RunFrames(4);
    EXPECT_EQ(Heard(), R"({"IP":"10.9.9.9","Ping":-1,"Timeout":true})");
    // The three are the first address twice and the second address once.
    EXPECT_EQ(echoes.started, 3) << "should ignore the second ping of an address that hasn't answered yet";
}

TEST_F(PlatformFunctionsTest, PingsLocalhost) {
    // No frames run before the check, so a ping with timeout 0 must be answered within the call
    // itself.
    Eval("Util.PingIP('localhost; ls', 0, Hear)");
    EXPECT_THAT(Heard(), ::testing::HasSubstr(R"("Timeout":true)"));
    Eval("Util.PingIP('127.0.0.1', 1, Hear)");
    // Uses the real ping service, so the number of frames is unknown. The condition reads `heard`
    // directly, because `Heard` would clear the answer.
    ASSERT_TRUE(RunUntil([&] { return Eval("return #heard") != "0"; }));
    const std::string answer = Heard();
    if (answer.ends_with("true}")) GTEST_SKIP() << "this user is not allowed to send pings";
    EXPECT_THAT(answer, ::testing::ContainsRegex(R"("Ping":[0-9]+,"Timeout":false)"));
}

}  // namespace Quillory
