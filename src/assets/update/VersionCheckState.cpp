#include "assets/update/VersionCheckState.h"

#include "assets/update/ResUpdateManager.h"
#include "assets/update/VersionUpdateUtil.h"
#include "core/managers/GlobalConst.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/time/Time.h"
#include "platform/telemetry/DataPostManager.h"

namespace Quillory {

namespace {

constexpr double kAnswerSeconds = 2;

void Go(StateEnum state) {
    StateManagerSingle::Instance().TransitToState(state);
}

void PostTime(FunnelDataType type, const char* tag, double since) {
    const int64_t milliseconds = static_cast<int64_t>((Time::RealtimeSinceStartup() - since) * 1000);
    const EventProperties properties{{"CostTime", std::to_string(milliseconds)}};
    DataPostManager::sharedInstance().PostData(type, tag, &properties);
}

void UseVersion(const VersionData& data) {
    Runtime::State<GlobalConst>().versionData = std::make_shared<VersionData>(data);
}

}  // namespace

bool FindArchive(std::string_view list, const std::string& archive, std::string& md5) {
    while (!list.empty()) {
        std::string_view line = list.substr(0, list.find('\n'));
        list.remove_prefix(std::min(line.size() + 1, list.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (line.empty()) break;
        const size_t colon = line.find(':');
        if (colon == line.npos) {
            Debug::LogError("DLCINFO is error");
            break;
        }
        if (line.substr(0, colon) != archive) continue;
        const std::string_view rest = line.substr(colon + 1);
        md5 = rest.substr(0, rest.find(':'));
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
    VersionUpdateWindow& window = *ResUpdateManager::Current().versionUpdateWindow;
    window.SetContenxWithLanguage("Text_Detection");
    window.SetPercent(0);
    if (_checkNeedClean()) {
        Debug::Log("VersionCheckState NeedClean");
        Go(StateEnum::DeleteAllPersisSourceState);
    } else if (update.CheckFirstLoad()) {
        Debug::Log("VersionCheckState out put stream source");
        Go(StateEnum::StreamToPersisState);
    } else if (update.ReadPersistentData()) {
        Debug::Log("VersionCheckState _loadPersistVersion complete");
        UseVersion(update.PersistentData);
        CheckServer();
    } else {
        Debug::Log("VersionCheckState load persist version.xml failed");
        Go(StateEnum::VersionCheckErrorState);
    }
}

void VersionCheckState::Exit() {
    const auto request = std::exchange(mHttpRequest, nullptr);
    if (request) request->Abort();
}

void VersionCheckState::CheckServer() {
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    const std::string url = VersionUpdateUtil::SourceUrl(update.PersistentData);
    if (url.empty()) {
        Debug::Log("VersionCheckState _loadServerVersionCo sourceurl invalid:{0}", url);
        update.Error = "VersionUpdateUtil.PersistentData.SourceUrl is null or empty";
        return Go(StateEnum::VersionCheckErrorState);
    }
    Debug::Log("VersionCheckState _loadServerVersionCo start");
    ResUpdateManager::Current().StartCoroutine(LoadServerVersion());
}

void VersionCheckState::Fail(const WebRequest& request) {
    const std::string& reason = request.Exception();
    std::string& error = VersionUpdateUtil::Get().Error;
    error = "Request Finished with Error! " + (reason.empty() ? "No Exception" : reason);
    Debug::LuaLog(error);
    Go(StateEnum::VersionCheckErrorState);
}

Routine VersionCheckState::Ask(std::string url, const char* name, std::shared_ptr<std::optional<std::string>> answer) {
    const auto request = std::make_shared<WebRequest>(url);
    request->timeout = kAnswerSeconds;
    mHttpRequest = WebRequest::Send(request);
    co_await UntilDone(request);
    // Another entry of the state, or none, is in charge by now.
    if (mHttpRequest != request) co_return;
    if (!request->Response()) {
        Debug::Log("VersionCheckState request {0} failed, {0}:{1}", name, url);
    } else if (!request->Succeeded()) {
        Debug::Log("VersionCheckState request {0} failed, state error:{1}", name, Name(request->State()));
    } else {
        *answer = request->Response()->body;
        mHttpRequest = nullptr;
        co_return;
    }
    Fail(*request);
}

Routine VersionCheckState::LoadServerVersion() {
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    ResUpdateManager& runner = ResUpdateManager::Current();
    DataPostManager::sharedInstance().PostData(FDT_LAUNCHER_CDN_START, "CDN_START");
    double since = Time::RealtimeSinceStartup();
    const std::string folder = VersionUpdateUtil::VersionFolder() + "/";

    const auto version = std::make_shared<std::optional<std::string>>();
    co_await runner.StartCoroutine(Ask(VersionUpdateUtil::SourceUrl(update.PersistentData) + folder +
                                           update.PersistentData.AppVersion + "/" + VersionUpdateUtil::VersionFilename,
                                       "tCdnServerUrl", version));
    if (!*version) co_return;
    Debug::Log("VersionCheckState request tCdnServerUrl success:{0}", **version);
    if (!update.ServerVersionData.Read(**version)) {
        update.Error = "ServerVersionData Format is Error";
        Debug::Log("VersionCheckState parse hTTPRequest.Response.DataAsText error");
        Go(StateEnum::VersionCheckErrorState);
        co_return;
    }
    const VersionData& server = update.ServerVersionData;
    update.DlcFileName = update.PersistentData.SourceVersion + "_" + server.SourceVersion + ".zip";
    PostTime(FDT_DOWNLOAD_HOT_FIX_LIST, "Version_Success", std::exchange(since, Time::RealtimeSinceStartup()));

    const auto list = std::make_shared<std::optional<std::string>>();
    co_await runner.StartCoroutine(Ask(VersionUpdateUtil::SourceUrl(server) + folder + server.AppVersion + "/" +
                                           server.SourceVersion + "/" + VersionUpdateUtil::DlcZipMd5Files,
                                       "tDownLoadZipFileUrl", list));
    if (!*list) co_return;
    Debug::Log("VersionCheckState request tDownLoadZipFileUrl success:{0}", **list);
    update.DlcMd5.clear();
    const bool isListed = FindArchive(**list, update.DlcFileName, update.DlcMd5);
    Debug::Log("VersionCheckState needdlc?:{0}", isListed);
    PostTime(FDT_DOWNLOAD_HOT_FIX_LIST, "DlcZipMd5Files_Success", since);
    Decide(isListed);
}

void VersionCheckState::Decide(bool isListed) {
    const VersionUpdateUtil& update = VersionUpdateUtil::Get();
    const VersionData& server = update.ServerVersionData;
    UseVersion(server);
    if (server.AppVersion != update.PersistentData.AppVersion) return Go(StateEnum::AppVersionState);
    DataPostManager::sharedInstance().PostData(FDT_ProgressStep_LoginLobby, "热更新检查");
    const bool isNewer = isListed && update.PersistentData.ComparSourceVersion(server) > 0;
    Go(isNewer ? StateEnum::ResourceVersionState : StateEnum::AllSuccessState);
}

REGISTER_STATE(VersionCheckState, VersionCheckState)

}  // namespace Quillory
