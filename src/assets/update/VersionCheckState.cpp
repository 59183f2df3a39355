#include "assets/update/VersionCheckState.h"

#include "assets/update/ResUpdateManager.h"
#include "assets/update/VersionUpdateUtil.h"
#include "core/managers/AppParams.h"
#include "core/managers/GlobalConst.h"
#include "core/strings/StringFunctions.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "platform/telemetry/DataPostManager.h"

namespace Quillory {

namespace {

constexpr double kVersionRequestTimeout = 2;

/// Makes a version available to the game and its scripts.
void PublishVersion(const VersionData& data) {
    Runtime::State<GlobalConst>().versionData = std::make_shared<VersionData>(data);
}

/// Reads the version that the server offers. Returns false if the response is something else, such as the sign-in page
/// of a public network. Such a page can sometimes be parsed as XML.
bool ReadVersion(const std::string& response, VersionData& version) {
    return version.Read(response) && !version.AppVersion.empty();
}

}  // namespace

std::optional<std::string> FindChecksum(std::string_view list, const std::string& archive) {
    // Each line has the form "ARCHIVE:CHECKSUM". The list ends at the first empty or malformed line.
    for (std::string_view line : SplitFields(list, '\n')) {
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (line.empty()) break;
        const auto fields = SplitFields(line, ':');
        if (fields.size() < 2) {
            Debug::LogError("DLCINFO is error");
            break;
        }
        if (fields[0] == archive) return std::string(fields[1]);
    }
    return std::nullopt;
}

bool VersionCheckState::_checkNeedClean() {
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    const std::string& installed = update.StreamingVersionData.AppVersion;
    return update.ReadPersistentData() && !installed.empty() && update.PersistentData.AppVersion != installed;
}

void VersionCheckState::Enter() {
    Debug::Log("VersionCheckState start");
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    VersionUpdateWindow& window = ResUpdateManager::Window();
    window.SetContenxWithLanguage("Text_Detection");
    window.SetPercent(0);
    if (_checkNeedClean()) {
        // The downloads belong to another version of the application.
        Debug::Log("VersionCheckState NeedClean");
        GoTo(StateEnum::DeleteAllPersisSourceState);
    } else if (update.CheckFirstLoad()) {
        // This is the first start since the application was installed or updated.
        Debug::Log("VersionCheckState out put stream source");
        GoTo(StateEnum::StreamToPersisState);
    } else if (update.ReadPersistentData()) {
        Debug::Log("VersionCheckState _loadPersistVersion complete");
        PublishVersion(update.PersistentData);
        CheckServer();
    } else {
        Debug::Log("VersionCheckState load persist version.xml failed");
        GoTo(StateEnum::VersionCheckErrorState);
    }
}

void VersionCheckState::Exit() {
    const auto request = std::exchange(mHttpRequest, nullptr);
    if (request) request->Abort();
}

void VersionCheckState::CheckServer() {
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    const std::string url = VersionUpdateUtil::SourceUrl(update.PersistentData);
    if (!url.empty()) {
        Debug::Log("VersionCheckState _loadServerVersionCo start");
        ResUpdateManager::Current().StartCoroutine(LoadServerVersion());
    } else if (VersionUpdateUtil::SourceUrl(update.StreamingVersionData).empty()) {
        // The game was installed without an update server, which is not an error. Don't check for updates again in this
        // run.
        Runtime::State<AppParams>().OpenDlc = false;
        GoTo(StateEnum::AllSuccessState);
    } else {
        // The version file on the device is a copy of the installed one or comes from an update, so its address must
        // not be missing.
        Debug::Log("VersionCheckState _loadServerVersionCo sourceurl invalid:{0}", url);
        update.Error = "VersionUpdateUtil.PersistentData.SourceUrl is null or empty";
        GoTo(StateEnum::VersionCheckErrorState);
    }
}

void VersionCheckState::Fail(const WebRequest& request) {
    const std::string& reason = request.Exception();
    std::string& error = VersionUpdateUtil::Get().Error;
    error = "Request Finished with Error! " + (reason.empty() ? "No Exception" : reason);
    Debug::LuaLog(error);
    GoTo(StateEnum::VersionCheckErrorState);
}

std::shared_ptr<WebRequest> VersionCheckState::SendRequest(const std::string& url) {
    mHttpRequest = std::make_shared<WebRequest>(url);
    mHttpRequest->timeout = kVersionRequestTimeout;
    mStopwatch.Reset();
    mStopwatch.Start();
    return WebRequest::Send(mHttpRequest);
}

Routine VersionCheckState::LoadServerVersion() {
    const VersionUpdateUtil& update = VersionUpdateUtil::Get();
    DataPostManager::sharedInstance().PostData(FDT_LAUNCHER_CDN_START, "CDN_START");
    const auto version = SendRequest(VersionUpdateUtil::VersionFileUrl(update.PersistentData));
    co_await UntilDone(version);
    // Stop if `Exit` has aborted this request. By now, `mHttpRequest` may be null or a newer request.
    if (mHttpRequest != version) co_return;
    if (!ReadServerVersion(*version)) co_return;

    const std::string listUrl =
        VersionUpdateUtil::ResourceUrl(update.ServerVersionData, VersionUpdateUtil::DlcZipMd5Files);
    const auto list = SendRequest(listUrl);
    co_await UntilDone(list);
    if (mHttpRequest != list) co_return;
    ReadArchiveList(*list);
}

bool VersionCheckState::ReadServerVersion(const WebRequest& request) {
    DataPostManager& telemetry = DataPostManager::sharedInstance();
    const bool hasAnswered = request.Response() != nullptr;
    if (hasAnswered) Debug::Log("VersionCheckState request tCdnServerUrl complete, tCdnServerUrl:{0}", request.url);
    else telemetry.PostData(FDT_LAUNCHER_CDN_START, "Version_Error");

    // An answer can also be an error, such as a missing file.
    const std::string failure = VersionUpdateUtil::DescribeFailure(request, "VersionCheckState", "tCdnServerUrl");
    if (!failure.empty()) {
        Debug::Log(failure);
        Fail(request);  // Goes to the error state, too.
        return false;
    }
    Debug::Log("VersionCheckState request tCdnServerUrl success:{0}", request.Response()->body);

    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    VersionData& server = update.ServerVersionData;
    if (!ReadVersion(request.Response()->body, server)) {
        update.Error = "ServerVersionData Format is Error";
        Debug::Log("VersionCheckState parse hTTPRequest.Response.DataAsText error");
        GoTo(StateEnum::VersionCheckErrorState);
        return false;
    }

    update.DlcFileName = update.PersistentData.SourceVersion + "_" + server.SourceVersion + ".zip";
    telemetry.PostTime(FDT_DOWNLOAD_HOT_FIX_LIST, "Version_Success", mStopwatch);
    return true;
}

void VersionCheckState::ReadArchiveList(const WebRequest& request) {
    if (!request.Succeeded()) {
        Debug::Log(VersionUpdateUtil::DescribeFailure(request, "VersionCheckState", "tDownLoadZipFileUrl"));
        return Fail(request);
    }
    Debug::Log("VersionCheckState request tDownLoadZipFileUrl success:{0}", request.Response()->body);
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    const std::optional<std::string> checksum = FindChecksum(request.Response()->body, update.DlcFileName);
    if (checksum) update.DlcMd5 = *checksum;
    const bool hasArchive = checksum.has_value();
    Debug::Log("VersionCheckState needdlc?:{0}", hasArchive);
    DataPostManager::sharedInstance().PostTime(FDT_DOWNLOAD_HOT_FIX_LIST, "DlcZipMd5Files_Success", mStopwatch);
    ChooseNextState(hasArchive);
}

void VersionCheckState::ChooseNextState(bool hasArchive) {
    const VersionUpdateUtil& update = VersionUpdateUtil::Get();
    const VersionData& server = update.ServerVersionData;
    PublishVersion(server);
    if (server.AppVersion != update.PersistentData.AppVersion) return GoTo(StateEnum::AppVersionState);

    // Telemetry for the step "check for a hot update".
    DataPostManager::sharedInstance().PostData(FDT_ProgressStep_LoginLobby, "热更新检查");
    const bool isServerNewer = update.PersistentData.ComparSourceVersion(server) > 0;
    const bool hasUpdate = hasArchive && isServerNewer;
    // Keep an archive whose download was interrupted, so that the download can be resumed.
    update.RemoveOldArchives(/*keepWanted=*/hasUpdate);
    GoTo(hasUpdate ? StateEnum::ResourceVersionState : StateEnum::AllSuccessState);
}

REGISTER_STATE(VersionCheckState, VersionCheckState)

}  // namespace Quillory
