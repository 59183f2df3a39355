#include <filesystem>

#include "app/launch/PlayCG.h"
#include "app/launch/Wiring.h"
#include "core/CoreServices.h"
#include "core/lua/LuaManager.h"
#include "core/managers/SimpleMgrContainer.h"
#include "core/settings/Settings.h"
#include "core/strings/WordSearch.h"
#include "engine/application/Application.h"
#include "engine/application/Background.h"
#include "engine/physics/Physics.h"
#include "engine/testing/GameTest.h"
#include "platform/device/DeviceServices.h"
#include "platform/http/testing/TestWebServer.h"
#include "ui/framework/StageManager.h"

namespace Quillory {

using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;

/// The whole start inside of the test, with services of its own.
class LaunchTest : public GameTest {
protected:
    static void SetUpTestSuite() {
        Files::Write(kFolder + "/content/Patch/game.bytes", "code");
        Files::Write(kFolder + "/content/Data/Dirtywords.asset", R"({"keywords": ["heck"]})");
        const std::string programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        ASSERT_EQ(std::system((programs + "/tools/packer/packer " + kFolder + "/installed content " + kFolder +
                               "/content >/dev/null").c_str()), 0);
    }
    static void TearDownTestSuite() { Files::Delete(kFolder); }

    LaunchTest() {
        Folders::SetApplicationData(kFolder + "/installed");
        Application::Current().headless = true;
        WireLayers();
    }

    void Boot() { SceneObject::Create("PlayCG").AddComponent<PlayCG>(); }
    /// Until the game is in its first stage or gives up.
    bool Launch() {
        Boot();
        RunUntil([] {
            const auto* stages = Manager::Get<StageManager>();
            return Application::Current().quitRequested || (stages && stages->IsExist("StartupStage"));
        });
        return !Application::Current().quitRequested;
    }
    /// What the developers' network is asked.
    bool HasToolsAfterAnswer(const std::string& answer) {
        TestWebServer network;
        network.Put("check_internet", answer);
        Settings::Set("developer-network", network.Url().substr(0, network.Url().size() - 1));
        EXPECT_TRUE(Launch());
        EXPECT_TRUE(RunUntil([] { return !BackgroundWork::Any(); }));
        RunFrames(2);
        TakeWarnings();
        return std::ranges::any_of(Manager::GetMgrContainer()->Object().Components(), [](const auto& component) {
            return TypeName(typeid(*component)) == "DebugConsole";
        });
    }

    static inline const std::string kFolder = ::testing::TempDir() + "quillory-launch-" + std::to_string(::getpid());
};

TEST_F(LaunchTest, UsesTheServicesOfTheDevice) {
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
    services.loadCodePatch = [&](std::string_view code) {
        calls.emplace_back(code);
        throw Error("not signed");
    };
    Runtime::State<CoreServices>().loginIfInChina = [] { return true; };

    ASSERT_TRUE(Launch());
    EXPECT_THAT(calls, ElementsAre("GameStart", "collect", "crash report", "Warning", "code"));
    EXPECT_THAT(TakeLog(), Contains(HasSubstr("Patch File Version MisMatch!! not signed")));
    EXPECT_EQ(WordSearch::Instance().Filter("what the heck", ""), "what the ****");
    EXPECT_FALSE(Physics::AutoSimulation());

    auto* scripts = Manager::Get<LuaManager>();
    ASSERT_TRUE(scripts->GetLuaFunc("Update"));
    FrameLoop::Quit();
    EXPECT_FALSE(scripts->GetLuaFunc("Update")) << "the launcher ends its managers, though it is switched off";
}

TEST_F(LaunchTest, OpensTheToolsInTheDevelopersNetwork) {
    EXPECT_TRUE(HasToolsAfterAnswer("1"));
}

TEST_F(LaunchTest, KeepsTheToolsClosedElsewhere) {
    EXPECT_FALSE(HasToolsAfterAnswer("1\n"));
}

TEST_F(LaunchTest, GivesUpWithoutOneOfItsManagers) {
    Boot();
    ASSERT_TRUE(RunUntil([] { return Manager::GetMgrContainer() != nullptr; }));
    Manager::GetMgrContainer()->userInitFunc = [](IManager& manager) {
        if (TypeName(typeid(manager)) == "ProfileManager") throw Error("no memory");
    };
    RunUntil([] { return Application::Current().quitRequested; });
    EXPECT_EQ(Application::Current().exitCode, 1);
    EXPECT_THAT(TakeErrors(), ElementsAre("Manager ProfileManager failed to start",
                                          "The game cannot start: game managers: no memory"));
}

TEST_F(LaunchTest, WarmsArrayPools) {
    ArrayPool<int>::CreateSmallPool(8, 4);
    PlayCG::_initForBucket<int>(8, 3);
    TakeLog();
    ArrayPool<int>::Shared()->LogPoolState();
    EXPECT_THAT(TakeLog().back(), HasSubstr("Size:8,Allocated Slot Count:3"));
}

}  // namespace Quillory
