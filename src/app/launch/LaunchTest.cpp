#include "app/launch/AppLauncher.h"
#include "app/launch/PlayCG.h"
#include "app/launch/Wiring.h"
#include "app/testing/SampleGame.h"
#include "assets/Utility.h"
#include "assets/update/Downloads.h"
#include "assets/update/UpdateTrial.h"
#include "assets/update/VersionUpdateUtil.h"
#include "core/CoreServices.h"
#include "core/Settings.h"
#include "core/lua/LuaManager.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/application/Application.h"
#include "engine/application/BackgroundWork.h"
#include "engine/files/Preferences.h"
#include "engine/physics/Physics.h"
#include "engine/testing/GameTest.h"
#include "engine/time/Time.h"
#include "platform/device/DeviceServices.h"
#include "platform/device/HostApplication.h"
#include "platform/http/testing/TestWebServer.h"
#include "platform/telemetry/DataPostManager.h"
#include "protocol/profile/ProfileManager.h"
#include "script/GameFlow.h"
#include "ui/framework/localization/LocalizationManager.h"
#include "ui/framework/stages/StageManager.h"

namespace Quillory {

using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

/// Runs the whole startup inside the test, with content and services that the test can change.
class LaunchTest : public GameTest {
protected:
    LaunchTest() {
        const std::string folder = Folders::PersistentData();
        Folders::SetApplicationData(folder + "/installed");
        Folders::SetPersistentData(folder + "/device");
        Application::Current().headless = true;
        WireLayers();
    }

    void Boot() {
        game.Install();
        SceneObject::Create("PlayCG").AddComponent<PlayCG>();
    }
    /// Runs frames until the game has reached its first stage or quits. Returns whether it started without an error.
    bool Run() {
        EXPECT_TRUE(RunUntil([] {
            const auto* stages = Manager::Get<StageManager>();
            return Application::Current().quitRequested || (stages && stages->IsExist("StartupStage"));
        }));
        return Application::Current().exitCode == 0;
    }
    bool Launch() {
        Boot();
        return Run();
    }
    /// Starts the game as if an update had just been installed.
    void BootUpdated() {
        VersionData own;
        own.Read(game.texts["Version"]);
        VersionUpdateUtil::WriteVersionData(own, VersionUpdateUtil::VersionFilePersistentPath());
        UpdateTrial::WriteMarkers(UpdateTrial::Folder(), "1.0.0.4_1.0.0.5.zip", "md5");
        Boot();
    }
    /// Starts the game without a valid lobby scene, and returns whether it quits. `downloaded` is the content of the
    /// scene's downloaded bundle; empty for no bundle.
    bool EndsWithoutLobby(const std::string& downloaded) {
        game.texts["TLua/Logic/Lobby"] =
            "Stages.StartupStage.OnEnter = function() Util.LoadLevel('Lobby', 1, print) end";
        BootUpdated();
        VersionUpdateUtil::InstalledVersion();
        VersionUpdateUtil::Get().CompleteFirstLoad();
        const std::string scene = Utility::realPersistentDataPath() + "assets/data/map/lobby.vessand";
        if (!downloaded.empty()) Files::Write(scene, downloaded);
        EXPECT_TRUE(Run());
        RunFrames(30);
        EXPECT_THAT(TakeErrors(), Contains(HasSubstr("scene Lobby")));
        return Application::Current().quitRequested;
    }
    /// Starts the game in a network with a server that responds with `answer` to "check_internet". Returns whether the
    /// game has added the developer tools.
    bool HasToolsAfterAnswer(const std::string& answer) {
        TestWebServer network;
        network.Put("check_internet", answer);
        Settings::Set("developer-network", network.Url());
        EXPECT_TRUE(Launch());
        EXPECT_TRUE(RunUntil([] { return !BackgroundWork::Any(); }));
        RunFrames(2);
        TakeWarnings();
        return std::ranges::any_of(Manager::GetMgrContainer()->Object().Components(), [](const auto& component) {
            return TypeName(typeid(*component)) == "DebugConsole";
        });
    }

    /// Starts the game with this text as the installed version file. Returns whether the downloads of version 2.0.0
    /// still exist.
    bool KeepsDownloads(const std::string& installed) {
        game.texts["Version"] = installed;
        const std::string device = Folders::PersistentData(), others = device + "-others";
        VersionData own;
        own.AppVersion = "2.0.0";
        VersionUpdateUtil::WriteVersionData(own, VersionUpdateUtil::VersionFilePersistentPath());
        Files::Write(Utility::realPersistentDataPath() + "kept", "");
        Files::Write(others + "/letter", "");
        std::filesystem::create_directory_symlink(others, device + "/link");
        EXPECT_TRUE(Launch());
        EXPECT_TRUE(Files::Exists(others + "/letter"));
        TakeWarnings();
        return Files::Exists(Utility::realPersistentDataPath() + "kept");
    }

    SampleGame game;
};

TEST_F(LaunchTest, StartsDeviceServicesBeforeLoadingPatch) {
    std::vector<std::string> calls;
    DeviceServices& services = DeviceServices::Get();
    services.checkAnalytics = [](const auto& done) { done("Available"); };
    services.logAnalyticsEvent = [&](const std::string& event) { calls.push_back(event); };
    services.startCollecting = [&] { calls.push_back("collect"); };
    services.startCrashReport = [&](SceneObject&) { calls.push_back("crash report"); };
    services.hapticDuration = [&](const std::string& preset) {
        calls.push_back(preset);
        return 0.5f;
    };
    services.loadCodePatch = [&](std::string_view code) { calls.emplace_back(code); };
    game.texts["Patch/game"] = "code";
    ASSERT_TRUE(Launch());
    // "GameStart" is an event. "Warning" is a vibration: the launch asks for its duration, to contact the service.
    EXPECT_THAT(calls, ElementsAre("GameStart", "collect", "crash report", "Warning", "code"));
}

TEST_F(LaunchTest, StartsWithoutPatchThatCannotBeLoaded) {
    DeviceServices::Get().loadCodePatch = [](std::string_view) { throw Error("not signed"); };
    game.texts["Patch/game"] = "code";
    ASSERT_TRUE(Launch());
    // Every failure of a patch is logged like this.
    EXPECT_THAT(TakeLog(), Contains(HasSubstr("Patch File Version MisMatch!! not signed")));
}

TEST_F(LaunchTest, LeavesPhysicsToBattles) {
    ASSERT_TRUE(Launch());
    EXPECT_FALSE(Physics::AutoSimulation()) << "each battle should decide whether physics is simulated";
}

TEST_F(LaunchTest, UsesFrameRateThatPlayerChose) {
    constexpr int k60FramesPerSecond = 2;
    Preferences::SetInt("fpsSetting", k60FramesPerSecond);
    ASSERT_TRUE(Launch());
    EXPECT_EQ(Application::Current().targetFrameRate, 60);
    EXPECT_FLOAT_EQ(Time::FixedDeltaTime(), 1.0f / 15);
    EXPECT_FLOAT_EQ(Time::MaximumDeltaTime(), 1.0f / 15);
}

TEST_F(LaunchTest, AppliesNoQualityIfScriptsChooseNone) {
    game.texts["TLua/Logic/LuaMain"] += "GlobalConst.CurQuality = QualityEnum.NONE";
    Preferences::SetInt("fpsSetting", 2);
    ASSERT_TRUE(Launch());
    EXPECT_EQ(Application::Current().targetFrameRate, 0) << "should not even apply the frame rate";
}

TEST_F(LaunchTest, NotifiesScriptsBeforeTerminatingManagers) {
    game.texts["TLua/Logic/LuaMain"] += "Game.OnQuit = function() print('quit', Util.GetManager('StageManager')) end";
    ASSERT_TRUE(Launch());
    auto* scripts = Manager::Get<LuaManager>();
    ASSERT_TRUE(scripts->GetLuaFunc("Update"));
    TakeLog();
    FrameLoop::Quit();
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("quit\tStageManager:")));
    EXPECT_FALSE(scripts->GetLuaFunc("Update"));
    EXPECT_FALSE(Manager::Get<StageManager>());
}

TEST_F(LaunchTest, ScriptsCanGetAnyManager) {
    ASSERT_TRUE(Launch());
    auto* scripts = Manager::Get<LuaManager>();
    for (const char* name : {"ProfileManager", "QualityLevelManager", "SchedularManager", "EventManager", "None"}) {
        EXPECT_EQ(scripts->InvokeLuaFunction<IManager*>("Util.GetManager", name), Manager::Get(name)) << name;
    }
    EXPECT_TRUE(scripts->InvokeLuaFunction<ProfileManager*>("Util.GetManager", "ProfileManager"));
}

TEST_F(LaunchTest, ScriptsCannotWriteDownloads) {
    ASSERT_TRUE(Launch());
    const ScriptFunction write = Manager::Get<LuaManager>()->GetLuaFunc("Util.WriteAllText");
    EXPECT_TRUE(write.Call<bool>(Folders::PersistentData() + "/friends.txt", "a"));
    EXPECT_THROW(write(Utility::realPersistentDataPath() + "patch", "a"), Error);
    EXPECT_THROW(write(VersionUpdateUtil::VersionFilePersistentPath(), "a"), Error);
}

TEST_F(LaunchTest, QuitsEvenIfScriptsFail) {
    game.texts["TLua/Logic/LuaMain"] += "Game.OnQuit = function() error('no goodbye') end";
    ASSERT_TRUE(Launch());
    Quit();
    EXPECT_TRUE(Application::Current().quitRequested);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("no goodbye")));
}

TEST_F(LaunchTest, QuitsFromUpdateScreenWithoutManagers) {
    TestWebServer server;
    VersionData installed;
    installed.Read(game.texts["Version"]);
    VersionData wanted = installed;
    wanted.AppVersion = "3.0.0";
    server.Put("Version/Android/" + installed.AppVersion + "/Version.xml", wanted.Print());
    server.Put("Version/Android/" + wanted.AppVersion + "/" + wanted.SourceVersion + "/DlcZipsMd5.txt", "");
    Settings::Set("update-server", server.Url());

    // The server wants a newer application. Without a screen, nobody can install it, so the game quits.
    EXPECT_FALSE(Launch());
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("wants a newer application")));
    EXPECT_FALSE(Manager::GetMgrContainer());
    TakeWarnings();  // The connection to the test server is not encrypted.
}

TEST_F(LaunchTest, QuitsBeforeLauncherHasStarted) {
    SceneObject::Create("Entry").AddComponent<AppLauncher>();
    FrameLoop::Quit();
    EXPECT_THAT(TakeErrors(), IsEmpty());
}

TEST_F(LaunchTest, DeletesOnlyDownloadsOfAnotherVersion) {
    EXPECT_FALSE(KeepsDownloads(game.texts["Version"]));
}

TEST_F(LaunchTest, KeepsDownloadsIfInstalledVersionIsMalformed) {
    EXPECT_TRUE(KeepsDownloads("<broken"));
    EXPECT_THAT(TakeErrors(), Contains("<broken"));
    DataPostManager::sharedInstance().PostData(FDT_GAME_START, "");
    EXPECT_TRUE(TakeErrors().empty()) << "events need the version too, but don't log the error again";
}

TEST_F(LaunchTest, AddsToolsInDevelopersNetwork) {
    EXPECT_TRUE(HasToolsAfterAnswer("1"));
}

TEST_F(LaunchTest, AddsNoToolsElsewhere) {
    EXPECT_FALSE(HasToolsAfterAnswer("1\n"));
}

TEST_F(LaunchTest, QuitsIfManagerFailsToStart) {
    Boot();
    ASSERT_TRUE(RunUntil([] { return Manager::GetMgrContainer() != nullptr; }));
    Manager::GetMgrContainer()->userInitFunc = [](IManager& manager) {
        if (TypeName(typeid(manager)) == "ProfileManager") throw Error("no memory");
    };
    EXPECT_FALSE(Run());
    EXPECT_THAT(TakeErrors(), ElementsAre("Manager ProfileManager failed to start",
                                          "The game cannot start: game managers: no memory"));
}

TEST_F(LaunchTest, AcceptsUpdateAfterTwoSecondsInLogin) {
    BootUpdated();
    RunFrames(1);
    EXPECT_TRUE(UpdateTrial::WasInterrupted()) << "if the game is killed now, the next start ignores the update";
    ASSERT_TRUE(Run());
    RunFrames(1, 10);
    RunFrames(30);
    EXPECT_TRUE(UpdateTrial::WasInterrupted()) << "a single long frame is not enough";
    RunFrames(30);
    EXPECT_FALSE(UpdateTrial::WasInterrupted());
}

TEST_F(LaunchTest, KeepsUpdateIfPlayerLeavesEarlier) {
    // A new update is on trial until the game has run for a while. If the game is killed during the trial, the next
    // start ignores the update. But if the player pauses or quits the game, the trial only has to be repeated.
    BootUpdated();
    RunFrames(1);
    // On the update screen, the next update is installed, too. Its marker file shows that it hasn't been tried yet.
    const std::string marker = UpdateTrial::Folder() + "/Screen.new";
    Files::Write(marker, "next");
    FrameLoop::Pause(true);
    EXPECT_FALSE(UpdateTrial::WasInterrupted());
    EXPECT_EQ(Files::Read(marker), "next") << "should keep the marker file of the next update";
    FrameLoop::Pause(false);

    // The same on the login screen.
    ASSERT_TRUE(Run());
    EXPECT_TRUE(UpdateTrial::WasInterrupted());
    FrameLoop::Pause(true);
    EXPECT_FALSE(UpdateTrial::WasInterrupted());
    FrameLoop::Pause(false);
    EXPECT_TRUE(UpdateTrial::WasInterrupted()) << "the trial should begin again after the pause";
    FrameLoop::Quit();
    EXPECT_FALSE(UpdateTrial::WasInterrupted());
    EXPECT_THAT(Files::List(UpdateTrial::Folder()), ElementsAre("Game.new", "Screen.new"));
}

TEST_F(LaunchTest, AcceptsUpdateWhileInBackground) {
    BootUpdated();
    ASSERT_TRUE(Run());
    FrameLoop::Pause(true);
    RunFrames(90);
    FrameLoop::Pause(false);
    EXPECT_FALSE(UpdateTrial::WasInterrupted());
}

TEST_F(LaunchTest, QuitsIfDamagedDownloadBlocksLobby) {
    EXPECT_TRUE(EndsWithoutLobby("damaged"));
    EXPECT_TRUE(Downloads::MustIgnore()) << "the next start ignores the downloads";
}

TEST_F(LaunchTest, ContinuesIfScriptsRequestMissingScene) {
    EXPECT_FALSE(EndsWithoutLobby(""));
    EXPECT_FALSE(Downloads::MustIgnore());
}

TEST_F(LaunchTest, HostCallsLauncherByName) {
    ASSERT_TRUE(Launch());
    Preferences::DeleteAll();
    HostApplication::Reply("Entry", "StorageErrorHandler", "");
    EXPECT_TRUE(Preferences::HasKey(LocalizationManager::Pref_Localization_Language)) << "the language is chosen again";
    HostApplication::Reply("Entry", "Quit", "");
    EXPECT_TRUE(Application::Current().quitRequested);
}

TEST_F(LaunchTest, FillsArrayPools) {
    ArrayPool<int>::CreateSmallPool(8, 4);
    PlayCG::_initForBucket<int>(8, 3);
    TakeLog();
    ArrayPool<int>::Shared()->LogPoolState();
    EXPECT_THAT(TakeLog().back(), HasSubstr("Size:8,Allocated Slot Count:3"));
}

/// A content fault and its expected effect.
struct Fault {
    const char* name;
    std::function<void(SampleGame&)> change;
    /// Part of the expected error message.
    const char* error;
    bool starts = true;
    /// Path of an installed file that the test deletes before the game starts. Empty if the test deletes nothing.
    std::string deletedFile;
};

/// Starts the game with a fault in its content, such as a missing table or a script with a syntax error. The faults and
/// the expected errors are listed at the end of this file.
class FaultyContentTest : public LaunchTest, public ::testing::WithParamInterface<Fault> {};

TEST_P(FaultyContentTest, IsReportedInOneLine) {
    // The fault is either a change of the content before it is packed, or a missing file afterwards.
    const Fault& fault = GetParam();
    if (fault.change) fault.change(game);
    Boot();
    if (!fault.deletedFile.empty()) Files::Delete(Utility::realStreamingAssetsPath() + fault.deletedFile);
    EXPECT_EQ(Run(), fault.starts) << "some faults should only be reported, others should prevent the start";
    std::vector<std::string> errors = TakeErrors();
    // Only check the last line, because a missing file also causes other errors.
    if (!fault.deletedFile.empty() && !errors.empty()) errors = {errors.back()};
    EXPECT_THAT(errors, ElementsAre(HasSubstr(fault.error)));
}

using Change = std::function<void(SampleGame&)>;

static Change Without(const std::string& path) {
    return [path](SampleGame& game) { game.texts.erase(path); };
}
static Change With(const std::string& path, const std::string& text) {
    return [path, text](SampleGame& game) { game.texts[path] = text; };
}
static Change Screen(const std::string& name, const std::string& text = "{}") {
    return [name, text](SampleGame& game) { game.templates[name] = text; };
}
static std::string ScreenBundle(const std::string& name) {
    return SampleGame::kUpdateFolder + name + ".vessand";
}

constexpr const char* kMain = "TLua/Logic/LuaMain";

INSTANTIATE_TEST_SUITE_P(
    , FaultyContentTest,
    ::testing::Values(
        Fault{"BrokenScript", With(kMain, "local x = = 1"), "cannot start: scripts: Logic/LuaMain:1:", false},
        Fault{"FailingScript", With("TLua/Script/Init", "error('x')"), "scripts: Script/Init:1: x", false},
        Fault{"NoEntryScript", Without(kMain), "cannot start: scripts: There is no script Logic/LuaMain", false},
        Fault{"NoTable", Without("Profile/SkillInfos"), "Config table Profile/SkillInfos"},
        Fault{"BrokenTable", With("Profile/SkillInfos", "\x0A\xFF"), "Config table Profile/SkillInfos"},
        Fault{"NoTexts", Without("Profile/MailLang"), "Language table Profile/MailLang"},
        Fault{"NoLanguages", With("Profile/LanguageConfig", "<config/>"), "Profile/LanguageConfig lists none"},
        Fault{"NoWindowTable", Without("Profile/Window"), "Window table Profile/Window"},
        Fault{"BrokenWindow", With("Profile/Window", "<data><Window name='a'/></data>"), "window \"a\" has no type"},
        Fault{"NoUpdate", Screen("versionupdate"), "its update screen has no ResUpdateManager", false},
        Fault{"SleepingUpdate", Screen("versionupdate", R"({"ResUpdateManager": {"enabled": false}})"),
              "its update screen has no ResUpdateManager", false},
        Fault{"NoLauncher", Screen("entry"), "cannot start: its entry has no Startup", false},
        Fault{"NoEntry", {}, "cannot start: no entry in its resources", false, ScreenBundle("entry")},
        Fault{"NoScreen", {}, "cannot start: its resources are missing", false, ScreenBundle("versionupdate")},
        Fault{"NoPaths", {}, "cannot start: its bundles cannot be read", false, "manifest.vessand"},
        Fault{"NoManifest", {}, "cannot start: its resources are missing", false, "Android"}),
    [](const auto& info) { return info.param.name; });

}  // namespace Quillory
