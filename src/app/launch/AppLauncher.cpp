#include "app/launch/AppLauncher.h"

#include "assets/Assets.h"
#include "assets/AssetsManager.h"
#include "assets/Bundles.h"
#include "assets/Manifest.h"
#include "assets/bundle/TextAsset.h"
#include "assets/pools/IInstantiateManager.h"
#include "assets/update/Downloads.h"
#include "core/Settings.h"
#include "core/events/EventManager.h"
#include "core/events/MassEventManager.h"
#include "core/log/OutLog.h"
#include "core/managers/SimpleMgrContainer.h"
#include "core/profiling/ProfilerFactory.h"
#include "core/tasks/CoroutineManager.h"
#include "core/tasks/SchedularManager.h"
#include "devtools/console/DebugConsole.h"
#include "devtools/gm/Sample.h"
#include "devtools/testtools/Hud.h"
#include "engine/application/Application.h"
#include "engine/physics/Physics.h"
#include "engine/scene/ComponentClass.h"
#include "platform/device/DeviceServices.h"
#include "platform/http/WebRequest.h"
#include "render/cameras/XRayRendererCollecion.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/hud/common/FPS.h"

namespace Quillory {

namespace {

/// Timeout of the request that detects the developers' network.
constexpr double kProbeSeconds = 1;

/// Runs a step of the startup. If it throws an exception, logs the reason and quits the game.
template <class Step>
void RunOrQuit(const char* name, Step&& step) {
    try {
        step();
    } catch (const std::exception& error) {
        Downloads::FailStart(Format("The game cannot start: {0}: {1}", name, error.what()));
    }
}

}  // namespace

void AppLauncher::Start() {
    // If `PrepareLauncherEnv` fails, this component stays disabled. Otherwise, `LauncherStart` enables it again.
    SetEnabled(false);
    Physics::SetAutoSimulation(false);
    Physics::SetAutoSyncTransforms(true);
    Application::Current().runInBackground = true;
    // Only contacts the device's vibration service. The returned duration isn't needed.
    DeviceServices::Get().hapticDuration.CallOr(0, "Warning");

    Object().DontDestroyOnLoad();
    Object().AddComponent<SimpleMgrContainer>();
    RunOrQuit("managers", [this] {
        PrepareLauncherEnv();
        LauncherStart();
    });
}

void AppLauncher::PrepareLauncherEnv() {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Init.ManagerInit1");
    // The managers start, update and terminate in this order.
    Manager::RegisterManager<DefaultInstantiate>(kGroup);
    Manager::RegisterManager<CoroutineManager>(kGroup);
    Manager::RegisterManager<SchedularManager>(kGroup);
    Manager::RegisterManager<AssetsManager>(kGroup);
    Manager::RegisterManager<EventManager>(kGroup);
    Manager::RegisterManager<UIManager>(kGroup);
    // Not a manager: the first call creates the event bus.
    MassEventManager::GetInstance();
    if (!Manager::Init()) throw Error("a manager failed");
}

void AppLauncher::LauncherStart() {
    SetEnabled(true);
    mLoading = std::make_unique<LoadingTask>();
    mLoading->AddTask(OnParseBundle());
    mLoading->AddTask({this, [this] { RunOrQuit("game managers", [this] { OnInitGameManager(); }); }});
    mLoading->AddTask({this, [this] { RunOrQuit("scripts", [this] { InitLuaEnv(); }); }});
    mLoading->Run({this, [this] { RunOrQuit("entry", [this] { OnLaunchFinished(); }); }});
}

/// First step of the loading: reads the lists of bundles and assets.
Routine AppLauncher::OnParseBundle() {
    const RoutineHandle parsing =
        StartCoroutine(AssetsManager::OnParseBundleAsync(Bind<void(), &AppLauncher::OnParseBundleFinish>(this)));
    while (parsing.Running()) co_await NextFrame{};

    // `OnParseBundleFinish` has set `mParsed`, unless there was an error.
    if (!mParsed || Assets::PathManifest().IsEmpty()) {
        Downloads::FailStart("The game cannot start: its bundles cannot be read");
        // Cancel the remaining steps.
        mLoading->Clear();
        co_return;
    }
    RunOrQuit("code patch", [this] { CheckCodePatch(); });
}

void AppLauncher::OnParseBundleFinish() {
    mParsed = true;
    SetEnabled(false);
    Object().AddComponent<FPS>();
    Object().AddComponent<XRayRendererCollecion>();
    Object().AddComponent<OutLog>();
    StartCoroutine(IE_CheckTsTestEnv());
}

/// Adds the developer tools if this device is in the developers' network. The setting "developer-network" contains the
/// address of a server there.
Routine AppLauncher::IE_CheckTsTestEnv() {
    std::string address = Settings::Get("developer-network");
    if (address.empty()) co_return;
    if (!address.ends_with('/')) address += '/';
    const auto request = std::make_shared<WebRequest>(address + "check_internet");
    request->timeout = kProbeSeconds;
    co_await UntilDone(WebRequest::Send(request));
    if (!request->Succeeded() || request->Response()->body != "1") co_return;
    Debug::SetEnabled(true);
    Debug::SetFilter(LogLevel::Log);
    Object().AddComponent<DebugConsole>();
    Object().AddComponent<Sample>();
    Object().AddComponent<Hud>();
}

/// If an update has brought a code patch, passes it to the device. Without a patch, or if it fails, the startup
/// continues.
void AppLauncher::CheckCodePatch() {
    const std::string path = "Patch/game";
    if (!Assets::IsFileExist(path)) return Debug::LuaLog(path + " not exist!");
    const auto* patch = Assets::Load<TextAsset>(path);
    try {
        const auto& load = DeviceServices::Get().loadCodePatch;
        if (!load) throw Error("this build can't load code patches");
        load(need(patch, "text").Bytes());
    } catch (const std::exception& error) {
        Debug::LuaLog(Format("Patch File Version MisMatch!! {0}", error.what()));
    }
    Assets::Release(path);
}

void AppLauncher::OnApplicationPause(bool paused) {
    if (paused) Bundles::WriteBundleUseCount();
}

REGISTER_COMPONENT(AppLauncher)
REGISTER_COMPONENT(Startup)

}  // namespace Quillory
