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

void UseVersion(const VersionData& data) {
    Runtime::State<GlobalConst>().versionData = std::make_shared<VersionData>(data);
}

}  // namespace

bool FindArchive(std::string_view list, const std::string& archive, std::string& md5) {
    for (std::string_view line : SplitFields(list, '\n')) {
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (line.empty()) break;
        const auto fields = SplitFields(line, ':');
        if (fields.size() < 2) {
            Debug::LogError("DLCINFO is error");
            break;
        }
        if (fields[0] != archive) continue;
        md5 = fields[1];
        return true;
    }
    return false;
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
        Debug::Log("VersionCheckState NeedClean");
        GoTo(StateEnum::DeleteAllPersisSourceState);
    } else if (update.CheckFirstLoad()) {
        Debug::Log("VersionCheckState out put stream source");
        GoTo(StateEnum::StreamToPersisState);
    } else if (update.ReadPersistentData()) {
        Debug::Log("VersionCheckState _loadPersistVersion complete");
        UseVersion(update.PersistentData);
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
        // The game was installed without an update server, which is not an error.
        Runtime::State<AppParams>().OpenDlc = false;
        GoTo(StateEnum::AllSuccessState);
    } else {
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
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    DataPostManager& telemetry = DataPostManager::sharedInstance();
    telemetry.PostData(FDT_LAUNCHER_CDN_START, "CDN_START");
    const auto version = SendRequest(VersionUpdateUtil::VersionFileUrl(update.PersistentData));
    co_await UntilDone(version);
    // Stop if `Exit` has aborted this request. By now, `mHttpRequest` may be null or a newer request.
    if (mHttpRequest != version) co_return;
    if (version->Response()) {
        Debug::Log("VersionCheckState request tCdnServerUrl complete, tCdnServerUrl:{0}", version->url);
    } else {
        telemetry.PostData(FDT_LAUNCHER_CDN_START, "Version_Error");
    }
    const std::string complaint = VersionUpdateUtil::DescribeFailure(*version, "VersionCheckState", "tCdnServerUrl");
    if (!complaint.empty()) {
        Debug::Log(complaint);
        co_return Fail(*version);
    }
    Debug::Log("VersionCheckState request tCdnServerUrl success:{0}", version->Response()->body);
    // The response may be a web page, such as the sign-in page of a public network, which can sometimes be parsed as
    // XML.
    if (!update.ServerVersionData.Read(version->Response()->body) || update.ServerVersionData.AppVersion.empty()) {
        update.Error = "ServerVersionData Format is Error";
        Debug::Log("VersionCheckState parse hTTPRequest.Response.DataAsText error");
        co_return GoTo(StateEnum::VersionCheckErrorState);
    }
    const VersionData& server = update.ServerVersionData;
    update.DlcFileName = update.PersistentData.SourceVersion + "_" + server.SourceVersion + ".zip";
    telemetry.PostTime(FDT_DOWNLOAD_HOT_FIX_LIST, "Version_Success", mStopwatch);

    const auto list = SendRequest(VersionUpdateUtil::ResourceUrl(server, VersionUpdateUtil::DlcZipMd5Files));
    co_await UntilDone(list);
    if (mHttpRequest != list) co_return;
    if (!list->Succeeded()) {
        Debug::Log(VersionUpdateUtil::DescribeFailure(*list, "VersionCheckState", "tDownLoadZipFileUrl"));
        co_return Fail(*list);
    }
    Debug::Log("VersionCheckState request tDownLoadZipFileUrl success:{0}", list->Response()->body);
    const bool isListed = FindArchive(list->Response()->body, update.DlcFileName, update.DlcMd5);
    Debug::Log("VersionCheckState needdlc?:{0}", isListed);
    telemetry.PostTime(FDT_DOWNLOAD_HOT_FIX_LIST, "DlcZipMd5Files_Success", mStopwatch);
    ChooseNextState(isListed);
}

void VersionCheckState::ChooseNextState(bool isListed) {
    const VersionUpdateUtil& update = VersionUpdateUtil::Get();
    const VersionData& server = update.ServerVersionData;
    UseVersion(server);
    if (server.AppVersion != update.PersistentData.AppVersion) return GoTo(StateEnum::AppVersionState);
    DataPostManager::sharedInstance().PostData(FDT_ProgressStep_LoginLobby, "热更新检查");
    const bool isNewer = isListed && update.PersistentData.ComparSourceVersion(server) > 0;
    update.RemoveOldArchives(isNewer);
    GoTo(isNewer ? StateEnum::ResourceVersionState : StateEnum::AllSuccessState);
}

REGISTER_STATE(VersionCheckState, VersionCheckState)

}  // namespace Quillory
