#include "script/GameFlow.h"

#include "assets/Bundles.h"
#include "assets/update/VersionUpdateUtil.h"
#include "battle/FightGame.h"
#include "battle/TimeManager.h"
#include "core/lua/LuaManager.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/managers/AppParams.h"
#include "core/managers/GlobalConst.h"
#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/application/Application.h"
#include "platform/Service.h"
#include "platform/channel/LocalSDKManager.h"
#include "platform/device/DeviceServices.h"
#include "platform/device/HostApplication.h"
#include "platform/http/WebRequest.h"
#include "platform/telemetry/DataPostManager.h"
#include "ui/framework/localization/LocalizationManager.h"
#include "ui/framework/stages/StageManager.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

namespace {

constexpr double kResponseTimeout = 2;

struct FlowState {
    /// True until the lobby is first shown after a login. Scripts then set it to false.
    bool bFirstOnLobby = true;
};

std::string Localized(const std::string& key) {
    auto* texts = Manager::Get<LocalizationManager>();
    return texts ? texts->Get(key, "Common") : key;
}

void SwitchTo(const StageCreateConfig& stage) {
    if (auto* stages = Manager::Get<StageManager>()) stages->SwitchToStage(stage, {});
}

/// Reads the published version file into `server`. If the response contains no valid version file, logs an error,
/// leaves `server` unchanged and returns false.
bool ReadPublished(const WebRequest& request, VersionData& server) {
    const std::string error = VersionUpdateUtil::DescribeFailure(request, "VersionCheckState", "tCdnServerUrl");
    VersionData published;
    if (error.empty() && published.Read(request.Response()->body) && !published.AppVersion.empty()) {
        server = std::move(published);
        return true;
    }
    Debug::LogError(error.empty() ? "VersionCheckState parse hTTPRequest.Response.DataAsText error" : error);
    return false;
}

/// Android only: moves the application to the background and closes it. Throws `Error` if the host application fails.
void MoveTaskToBack() {
    if (Application::Current().platform != Platform::Android) return;
    HostApplication& host = Service<HostApplication>();
    const HostObject activity = host.CurrentActivity();
    host.Call(activity, "moveTaskToBack", {true});
    host.Call(activity, "finish");
}

/// Compares the installed version with the published one. If they differ, notifies the player, who then has to quit.
Routine CompareVersions() {
    const bool hasUpdates = Runtime::State<AppParams>().OpenDlc;
    if (!hasUpdates) co_return;
    co_await Seconds{0.5f};

    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    update.ReadPersistentData();
    const VersionData& local = update.PersistentData;
    const auto request = std::make_shared<WebRequest>(VersionUpdateUtil::VersionFileUrl(local));
    request->timeout = kResponseTimeout;
    co_await UntilDone(WebRequest::Send(request));
    if (!ReadPublished(*request, update.ServerVersionData)) co_return;

    const VersionData& server = update.ServerVersionData;
    const bool isUpToDate = server.AppVersion == local.AppVersion && server.SourceVersion == local.SourceVersion;
    if (isUpToDate) co_return;
    if (auto* scripts = Manager::Get<LuaManager>()) {
        // The player can only confirm, which quits the game. The scripts of this game ignore the last argument.
        scripts->CallFunction("NotifyPopup.Show", /*title=*/Localized("Antiaddiction_Btn2"),
                              Localized("version_update"),
                              /*hasCancel=*/false, /*onSure=*/"Util.Quit()", /*onCancel=*/nullptr, "Util.Quit()");
    }
}

}  // namespace

void OnLoginLobby(int32_t, int64_t playerId, int64_t serverTime) {
    TimeManager::SetServerTime(serverTime);
    if (auto* fight = Manager::Get<FightGame>()) fight->localPlayerId = playerId;
    DataPostManager::sharedInstance().playerID = std::to_string(playerId);
}

void BackToLogin() {
    Runtime::State<FlowState>().bFirstOnLobby = true;
    if (auto* windows = Manager::Get<UIManager>()) {
        windows->DestroyWindows(WindowType::Notice);
        windows->ClearPreCreateWindow();
    }
    SwitchTo(Runtime::State<GlobalConst>().StartupStage);
    CheckVersionUpdate();
}

void BackToLobby() {
    const GlobalConst& settings = Runtime::State<GlobalConst>();
    const auto* stages = Manager::Get<StageManager>();
    if (!stages || stages->GetCurrentStageName() == settings.StartupStage.StageName) return;
    SwitchTo(settings.LobbyStage);
}

void OnClickBack() {
    if (auto* channel = Manager::Get<LocalSDKManager>(); channel && channel->SupporExit()) return channel->Exit();
    if (auto* scripts = Manager::Get<LuaManager>()) {
        scripts->CallFunction("NotifyPopup.Show", Localized("Antiaddiction_Btn2"), Localized("Quit_Game"),
                              /*hasCancel=*/true, /*onSure=*/"Util.Quit()");
    }
}

void Quit() {
    if (auto* channel = Manager::Get<LocalSDKManager>()) channel->Exit();
    if (auto* scripts = Manager::Get<LuaManager>()) scripts->NotifyQuit();
    Bundles::WriteBundleUseCount();
    DeviceServices::Get().addToCrashReport("Launcher QuitGame");
    Application::Quit();
    MoveTaskToBack();
}

IManager* GetManager(const std::string& name) {
    return Manager::Get(name);
}

void CheckVersionUpdate() {
    if (auto* runner = Manager::Get<CoroutineManager>()) runner->StartCoroutine(CompareVersions());
}

// Scripts call these functions as `Util.BackToLobby` and so on, and can access the field `bFirstOnLobby` of the game's
// `FlowState` as `Util.bFirstOnLobby`.
SCRIPT_TABLE(Util) {
    exports.Function<&OnLoginLobby>();
    exports.Function<&BackToLogin>();
    exports.Function<&BackToLobby>();
    exports.Function<&OnClickBack>();
    exports.Function<&Quit>();
    exports.Function<&CheckVersionUpdate>();
    exports.Function<&GetManager>();
    exports.GameStateProperty<&FlowState::bFirstOnLobby>();
}

}  // namespace Quillory
