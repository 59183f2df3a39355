#include <benchmark/benchmark.h>
#include <filesystem>
#include <cstdlib>
#include <unistd.h>

#include "Timing.h"
#include "app/launch/PlayCG.h"
#include "app/launch/Wiring.h"
#include "battle/BattleHelpers.h"
#include "core/Settings.h"
#include "engine/application/Application.h"
#include "engine/application/BackgroundWork.h"
#include "engine/base/Clock.h"
#include "engine/base/Debug.h"
#include "engine/device/window/Display.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/scene/FrameLoop.h"
#include "engine/ui/Canvas.h"
#include "testserver/TestServer.h"

namespace Quillory {

namespace {

/// Runs the packed sample game on a fake clock, in a fight of six bots. Each frame is sent to a graphics device that
/// draws nothing. The server's time isn't measured.
class BotFight {
public:
    BotFight() {
        Runtime::Reset();
        Clock::Use(&mClock);
        Debug::SetConsoleOutput(false);
        Folders::SetApplicationData(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "installed");
        Folders::SetPersistentData(mFolder);
        ::setenv("GALLIUM_NOOP", "1", 1);
        mDisplay.emplace(DesktopWindow::Kind::Offscreen, Resolution{1280, 720});
        Application::Current().headless = true;
        Settings::Set("test-server", Format("127.0.0.1:{0}", mServer.Port()));
        Settings::Set("autoplay", "mode1");
        WireLayers();
        SceneObject::Create("PlayCG").AddComponent<PlayCG>();
    }
    ~BotFight() {
        FrameLoop::Shutdown();
        mDisplay.reset();
        Runtime::Reset();
        Clock::Use(nullptr);
        Files::Delete(mFolder);
    }

    /// Runs the given number of frames, and returns how many seconds they took.
    double Run(int frames) {
        constexpr float kFrame = 1.f / 30;
        double seconds = 0;
        for (int frame = 0; frame < frames; ++frame) {
            while (BackgroundWork::Any()) FrameLoop::Poll();
            mClock.Advance(kFrame);
            mServer.Step(1'700'000'000'000 + std::llround(mClock.Steady() * 1000));
            mDisplay->BeforeFrame(true);
            seconds += SecondsOf([] { FrameLoop::RunFrame(kFrame); });
        }
        return seconds;
    }

private:
    const std::string mFolder = "/tmp/quillory-bench-hud-" + std::to_string(::getpid());
    FakeClock mClock;
    std::optional<Display> mDisplay;
    TestServing::TestServer mServer{{.opening = false}};
};

/// Measures how much time the canvases add to a frame. Alternates between enabled and disabled canvases, so that both
/// are measured in the same fight.
void DrawHud(benchmark::State& state) {
    BotFight fight;
    // Let the game start and enter the fight.
    fight.Run(300);
    if (!IsGameProcessing()) return state.SkipWithError("no fight; is the content packed?");
    std::vector<double> ratios;
    for (auto _ : state) {
        const double withCanvases = fight.Run(10);

        // After each change, run two frames without measuring them, because the change itself causes additional work.
        std::vector<Ref<Canvas>> canvases;
        for (Canvas* root : Canvas::Roots()) canvases.emplace_back(root);
        for (const Ref<Canvas>& canvas : canvases) canvas->SetEnabled(false);
        fight.Run(2);
        const double withoutCanvases = fight.Run(10);

        for (const Ref<Canvas>& canvas : canvases) {
            if (canvas) canvas->SetEnabled(true);
        }
        fight.Run(2);
        ratios.push_back((withCanvases - withoutCanvases) / withoutCanvases);
    }
    std::ranges::sort(ratios);
    state.counters["ratio"] = ratios[ratios.size() / 2];
}

BENCHMARK(DrawHud)->Iterations(40);

}  // namespace

}  // namespace Quillory
