#pragma once

#include <filesystem>
#include <unistd.h>

#include "app/launch/PlayCG.h"
#include "app/launch/Wiring.h"
#include "battle/BattleHelpers.h"
#include "core/Settings.h"
#include "core/lua/LuaManager.h"
#include "core/managers/Manager.h"
#include "engine/application/Application.h"
#include "engine/application/BackgroundWork.h"
#include "engine/base/Clock.h"
#include "engine/base/Debug.h"
#include "engine/device/window/Display.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/scene/FrameLoop.h"
#include "testserver/TestServer.h"
#include "ui/framework/stages/StageManager.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"

namespace Quillory {

/// Plays a battle of the packed sample game automatically, on a fake clock and against a test server in the same
/// process. Each frame is drawn, but not shown.
class SampleBattle {
public:
    /// Starts the game, and runs it until the battle has been loaded. `name` is a battle in the script table
    /// `Battles.list`.
    SampleBattle(const std::string& name, Resolution size, const TestServing::ServerOptions& options = {})
        : mServer(options) {
        Runtime::Reset();
        Clock::Use(&mClock);
        Debug::SetConsoleOutput(false);
        Folders::SetApplicationData(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "installed");
        Folders::SetPersistentData(mFolder);
        mDisplay.emplace(DesktopWindow::Kind::Offscreen, size);
        Application::Current().headless = true;
        Settings::Set("test-server", Format("127.0.0.1:{0}", mServer.Port()));
        WireLayers();
        SceneObject::Create("PlayCG").AddComponent<PlayCG>();

        RunUntil([] { return IsIn("MainStage"); });
        SetAutoBattle(true);
        Manager::Get<LuaManager>()->InvokeLuaFunction("Battles.Start", name);
        RunUntil(&IsVisible);
    }
    ~SampleBattle() {
        FrameLoop::Shutdown();
        mDisplay.reset();
        Runtime::Reset();
        Clock::Use(nullptr);
        Files::Delete(mFolder);
    }

    /// Returns whether the battle is running, and the loading window doesn't cover it.
    static bool IsVisible() {
        if (!IsIn("BattleStage")) return false;
        const Window* loading = Manager::Get<UIManager>()->GetWindow("LoadingWindow");
        return !loading || !loading->IsLogicShow();
    }

    /// Must be called before each frame. Waits for background work, advances the clock, and runs the server.
    void BeforeFrame() {
        while (BackgroundWork::Any()) FrameLoop::Poll();
        mClock.Advance(kFrameLength);
        mServer.Step(1'700'000'000'000 + std::llround(mClock.Steady() * 1000));
        mDisplay->BeforeFrame(/*last=*/true);
    }
    static void RunFrame() { FrameLoop::RunFrame(kFrameLength); }

    /// In seconds, on the game's clock.
    static constexpr float kFrameLength = 1.f / 30;

private:
    static bool IsIn(const char* stage) {
        const auto* stages = Manager::Get<StageManager>();
        return stages && stages->GetCurrentStageName() == stage;
    }

    void RunUntil(bool (*test)()) {
        constexpr int kMaxFrames = 3000;
        for (int frame = 0; !test(); ++frame) {
            if (frame == kMaxFrames) throw Error("the battle doesn't start; is the content packed?");
            BeforeFrame();
            RunFrame();
        }
    }

    const std::string mFolder = "/tmp/quillory-bench-battle-" + std::to_string(::getpid());
    FakeClock mClock;
    std::optional<Display> mDisplay;
    TestServing::TestServer mServer;
};

}  // namespace Quillory
