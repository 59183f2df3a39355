/*
 * Exercises the switches between login and lobby, the quit path and the version check, partly
 * through the script table `Util` and partly through direct C++ calls. The first fixture replaces
 * `NotifyPopup.Show` with a Lua recorder, so a test can read what the player would have been
 * asked. The second adds a local web server and an installed version file, which the version check
 * compares. Stage switches and the check need frames to run, so tests advance the frame loop
 * before they look at the result.
 */
#include "script/GameFlow.h"

#include "assets/update/VersionUpdateUtil.h"
#include "battle/TimeManager.h"
#include "core/lua/ScriptTest.h"
#include "core/managers/AppParams.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/application/Application.h"
#include "platform/http/testing/TestWebServer.h"
#include "platform/telemetry/DataPostManager.h"
#include "ui/framework/stages/StageManager.h"

namespace Quillory {

class GameFlowTest : public ScriptTest {
protected:
    GameFlowTest() {
        // There is no `LocalizationManager` in this list, so `Localized` returns its key. That is
        // why the tests expect keys such as "Quit_Game" instead of translated text.
        InitManagers<CoroutineManager, LuaManager, StageManager>();
        // `select('#', ...)` records the argument count because a nil argument would make the
        // length of the table unreliable. The stage stub calls `ready` during `OnPrepare`, so a
        // switch doesn't wait for real scripts.
        Start(
            "asked = {} NotifyPopup = {Show = function(...) asked = {n = select('#', ...), ...} end} "
            "function StageManager.OnAction(action, name, ready) if action == 'OnPrepare' then ready() end end "
            "function OnApplicationQuit() quits = (quits or 0) + 1 end");
    }

    /// Returns the question that the player was asked since the last call, with the arguments that `NotifyPopup.Show`
    /// has received. Empty if there was none.
    std::string Asked() {
        // `table.concat` rejects booleans and nil, so each argument is converted first. Resetting
        // `asked` makes a second call return an empty text.
        return Eval(
            "for i = 1, asked.n or 0 do asked[i] = tostring(asked[i]) end "
            "local text = table.concat(asked, ', ') asked = {} return text");
    }
    static std::string Stage() { return Manager::Get<StageManager>()->GetCurrentStageName(); }
    void GoTo(const StageCreateConfig& stage) {
        Manager::Get<StageManager>()->SwitchToStage(stage, {});
        RunFrames(1);
    }
};

TEST_F(GameFlowTest, SwitchesBetweenLoginAndLobby) {
    const GlobalConst& stages = Runtime::State<GlobalConst>();
    GoTo(stages.StartupStage);
    // The current stage is the startup stage, so `BackToLobby` returns before it switches.
    BackToLobby();
    RunFrames(1);
    EXPECT_EQ(Stage(), "StartupStage") << "players must log in before they enter the lobby";

    GoTo(stages.BattleStage);
    BackToLobby();
    RunFrames(1);
    EXPECT_EQ(Stage(), "MainStage");
    // After a new login, the lobby counts as entered for the first time.
    Eval("Util.bFirstOnLobby = false");
    // The flag was set to false just before, so reading true below proves that `BackToLogin`
    // resets it.
    Eval("Util.BackToLogin()");
    RunFrames(1);
    EXPECT_EQ(Stage(), "StartupStage");
    EXPECT_EQ(Eval("return Util.bFirstOnLobby"), "true");
}

TEST_F(GameFlowTest, LoginSetsPlayerAndClock) {
    // Both numbers need more than 32 bits, so a truncated argument would fail the test.
    Eval("local long = Util.StringToFixed64String Util.OnLoginLobby(0, long('1234567890123'), long('1700000000000'))");
    EXPECT_EQ(DataPostManager::sharedInstance().playerID, "1234567890123");
    EXPECT_EQ(TimeManager::GetServerTime(), 1700000000000);
}

TEST_F(GameFlowTest, BackKeyAsksWhetherToQuit) {
    Eval("Util.OnClickBack()");
    // Title, text, whether there is a cancel button, and the script for the other button.
    EXPECT_EQ(Asked(), "Antiaddiction_Btn2, Quit_Game, true, Util.Quit()");
}

TEST_F(GameFlowTest, QuitNotifiesScriptsOnce) {
    // Two calls from a script and then the end of the frame loop must together run
    // `OnApplicationQuit` just once.
    Eval("Util.Quit() Util.Quit()");
    FrameLoop::Quit();
    EXPECT_EQ(Eval("return quits"), "1");
    EXPECT_TRUE(Application::Current().quitRequested);
}

/// Version 1.0.0.5 of the resources is installed, and a server publishes the newest version.
class VersionCheckTest : public GameFlowTest {
protected:
    void SetUp() override {
        own.AppVersion = "2.1.0";
        own.SourceVersion = "1.0.0.5";
        own.SourceUrl = server.Url();
        // `CompareVersions` reads the installed version from this file, and `SourceUrl` in it
        // leads the request to the test server.
        VersionUpdateUtil::WriteVersionData(own, VersionUpdateUtil::VersionFilePersistentPath());
        newer = own;
        // Only the resource version differs, so the check must compare more than `AppVersion`.
        newer.SourceVersion = "1.0.0.6";
        newer.ServerTypeMap["dev"] = {"dev", {{.NameKey = "new"}}};
    }
    void Publish(const std::string& versionFile) { server.Put("Version/Android/2.1.0/Version.xml", versionFile); }
    /// Checks whether there is a newer version. Returns the error, or an empty text if there was none.
    std::string Check() {
        // Cleared so that a filled `AppVersion` can only come from this check. The popup is called
        // in the same step that stores the version, without a wait in between, so `Asked` is
        // already complete when this function returns.
        VersionUpdateUtil::Get().ServerVersionData = {};
        CheckVersionUpdate();
        std::vector<std::string> errors;
        EXPECT_TRUE(RunUntil([&] {
            errors = TakeErrors();
            return !errors.empty() || !VersionUpdateUtil::Get().ServerVersionData.AppVersion.empty();
        }));
        TakeWarnings();
        return errors.empty() ? "" : errors.back();
    }

    TestWebServer server;
    VersionData own, newer;
};

TEST_F(VersionCheckTest, AsksForRestartOnlyIfVersionDiffers) {
    Publish(own.Print());
    EXPECT_EQ(Check(), "");
    EXPECT_EQ(Asked(), "");

    Publish(newer.Print());
    EXPECT_EQ(Check(), "");
    // The nil is the fifth argument, `onCancel`.
    EXPECT_EQ(Asked(), "Antiaddiction_Btn2, version_update, false, Util.Quit(), nil, Util.Quit()");
}

TEST_F(VersionCheckTest, ReportsMissingAndMalformedVersionFile) {
    // Nothing is published yet, so the request itself fails. The next two cases get a response,
    // first an empty one and then one that can't be parsed.
    EXPECT_EQ(Check(), "VersionCheckState request tCdnServerUrl failed, state error:Finished");
    Publish("");
    EXPECT_EQ(Check(), "VersionCheckState request tCdnServerUrl get filecontext failed, state error:Finished");
    Publish("<broken");
    EXPECT_EQ(Check(), "VersionCheckState parse hTTPRequest.Response.DataAsText error");
    EXPECT_EQ(Asked(), "");
}

TEST_F(VersionCheckTest, KeepsLastVersionIfPageIsNoVersionFile) {
    Publish(newer.Print());
    Check();
    // Discards the question from the first check, so that the last expectation sees only the
    // second one.
    Asked();
    Publish("<html><body>Please sign in to this network</body></html>");
    // `Check` isn't used here because it would clear the stored version that has to survive.
    CheckVersionUpdate();
    EXPECT_TRUE(RunUntil([&] { return !TakeErrors().empty(); }));
    EXPECT_EQ(VersionUpdateUtil::Get().ServerVersionData, newer);
    EXPECT_EQ(Asked(), "");
}

TEST_F(VersionCheckTest, DoesNotAskServerIfUpdatesAreDisabled) {
    Publish(newer.Print());
    Runtime::State<AppParams>().OpenDlc = false;
    CheckVersionUpdate();
    // `CompareVersions` reads `OpenDlc` before its delay and its request, so it ends at once.
    RunFrames(30);
    EXPECT_EQ(server.Requests().size(), 0u);
}

}  // namespace Quillory
