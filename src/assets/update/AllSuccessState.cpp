#include "assets/update/AllSuccessState.h"

#include "assets/Assets.h"
#include "assets/update/Downloads.h"
#include "assets/update/PendingUpdate.h"
#include "assets/update/ResUpdateManager.h"
#include "assets/update/UpdateTrial.h"
#include "assets/update/VersionUpdateUtil.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/content/ObjectTemplate.h"
#include "platform/http/WebRequest.h"
#include "platform/telemetry/DataPostManager.h"

namespace Quillory {

namespace {

constexpr const char* kEntryBundle = "assets/res/prefab/ui2/window/versionupdate/entry.vessand";
constexpr const char* kEntryAsset = "assets/res/prefab/ui2/window/versionupdate/entry.prefab";
constexpr double kGameInfoTimeout = 3;

/// Returns the first address that is set: that of the server's version file, of the device's, or of the installed one.
std::string ServerInfoUrl(const VersionUpdateUtil& update) {
    for (const VersionData* data : {&update.ServerVersionData, &update.PersistentData, &update.StreamingVersionData}) {
        if (!data->ServerInfoUrl.empty()) return data->ServerInfoUrl;
    }
    return {};
}

}  // namespace

void AllSuccessState::GameEnter() {
    ResUpdateManager::Window().SetContenxWithLanguage("To_load");
    ResUpdateManager::Window().SetPercent(1);
    // A new update is on trial until the player has entered the game. Its first part, the update screen, has worked.
    UpdateTrial::End(UpdateTrial::Part::Screen);

    // Try again to move the new files into place, in case this failed before and the player declined to retry.
    if (!PendingUpdate::Finish()) Downloads::UseInstalledFiles();

    // The second part of the trial is the game itself. If it fails to start, the next start goes back to the installed
    // files. Without a new update, this does nothing.
    UpdateTrial::Begin(UpdateTrial::Part::Game);

    // Unload the old assets, so that the game loads the new files. The update screen keeps the assets that it shows.
    Assets::Unload();
    const ObjectTemplate* entry = Downloads::LoadForStart(kEntryBundle, kEntryAsset);
    if (!entry) return Application::Fail("The game cannot start: no entry in its resources");

    // Activate the launcher, which starts the game. Its name is that of the template, without the suffix "(Clone)" that
    // `Instantiate` adds.
    SceneObject& object = entry->Instantiate();
    object.SetName(object.Name().substr(0, object.Name().rfind("(Clone)")));
    object.SetActive(true);
    DataPostManager::sharedInstance().PostData(FDT_INIT_BUNDLE, "entry setActive");
}

Routine AllSuccessState::_loadServerServerInfo() {
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    std::string url = ServerInfoUrl(update);
    if (url.empty()) {
        Debug::Log("AllSuccessState request tCdnServerUrl is null");
        co_return GameEnter();
    }
    url += std::string("/") + VersionUpdateUtil::GameInfoFilename;
    const auto request = std::make_shared<WebRequest>(url);
    request->timeout = kGameInfoTimeout;
    co_await UntilDone(WebRequest::Send(request));
    if (request->Response()) Debug::Log("AllSuccessState request tCdnServerUrl complete, tCdnServerUrl:{0}", url);
    const std::string complaint = VersionUpdateUtil::DescribeFailure(*request, "AllSuccessState", "tCdnServerUrl");
    if (!complaint.empty()) {
        Debug::Log(complaint);
        co_return GameEnter();
    }
    Debug::Log("AllSuccessState request tCdnServerUrl success:{0}", request->Response()->body);
    if (!ReadGameInfo(request->Response()->body, update.TotalServerTypeMap)) {
        Debug::Log("VersionCheckState parse hTTPRequest.Response.DataAsText error");
    }
    GameEnter();
}

REGISTER_STATE(AllSuccessState, AllSuccessState)

}  // namespace Quillory
