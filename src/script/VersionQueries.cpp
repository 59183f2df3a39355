/*
 * Answers questions that scripts ask about versions, servers, notices and connection times. The
 * values come from version data and managers that other code has set up; nothing is downloaded
 * here. Functions that need a manager look it up on each call, and return an empty result or do
 * nothing if it doesn't exist. `SCRIPT_TABLE` at the end decides which functions scripts can call;
 * the others are for C++ code only.
 */
#include "script/VersionQueries.h"

#include "assets/update/VersionUpdateUtil.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/managers/GlobalConst.h"
#include "core/managers/Manager.h"
#include "core/strings/StringFunctions.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/application/Application.h"
#include "engine/content/JsonText.h"
#include "engine/time/Time.h"
#include "platform/notice/NoticeManager.h"
#include "platform/probe/PingIPAddressManager.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/ProfileManager.h"
#include "script/DeviceFunctions.h"

namespace Quillory {

namespace {

// Used for single servers and for lists, which keeps the two formats equal. Scripts find the
// values by these keys.
Json ServerAsJson(const ServerItemData& item) {
    return Json::Members{{"NameKey", item.NameKey},     {"ServerUrl", item.ServerUrl},
                         {"ChatUrl", item.ChatUrl},     {"ServerID", item.ServerID},
                         {"NoticeUrl", item.NoticeUrl}, {"QuilloryAppID", item.QuilloryAppID}};
}

std::string PrintServerList(const ServerListData& list) {
    Json::List servers;
    for (const ServerItemData& item : list.ServerInfoList) servers.push_back(ServerAsJson(item));
    // `ServerType` is the list's own type. It can differ from the type passed to `GetServerInfo`
    // if that returns the separate list.
    return PrintCompact(Json::Members{{"ServerType", list.ServerType}, {"ServerInfoList", std::move(servers)}});
}

/// The coroutine that `StartGetNoticeCoroutine` starts.
Routine GetNoticeCoroutine(Delegate<void(const NoticeTexts&)> callback, std::string EnvName, int32_t NoticeType) {
    constexpr double kMaxWait = 2;
    const double start = Time::Now();
    for (;;) {
        const NoticeTexts notices = GetNotice(EnvName, NoticeType);
        // An empty list counts as no notices, so the callback receives either at least one notice
        // or nullopt.
        const bool hasNotices = notices && !notices->empty();
        // The first check comes before any waiting. With checks every 0.2 seconds, the last one is
        // the first to come more than 2 seconds after the start, so at about 2.2 seconds.
        if (hasNotices || Time::Now() - start > kMaxWait) {
            callback(hasNotices ? notices : std::nullopt);
            co_return;
        }
        co_await Seconds{0.2f};
    }
}

}  // namespace

std::string GetServerInfo(const std::string& serverType) {
    const VersionUpdateUtil& update = VersionUpdateUtil::Get();
    const auto total = update.TotalServerTypeMap.find(VersionUpdateUtil::CDNServiceinfoType);
    if (total != update.TotalServerTypeMap.end()) return PrintServerList(total->second);
    // The order of this array is the order of precedence. Lists aren't merged: if two files
    // contain the type, only the list from the earlier one is returned.
    for (const VersionData* data : {&update.ServerVersionData, &update.PersistentData, &update.StreamingVersionData}) {
        const auto list = data->ServerTypeMap.find(serverType);
        if (list != data->ServerTypeMap.end()) return PrintServerList(list->second);
    }
    return {};
}

std::string PrintServerItem(const ServerItemData& item) {
    return PrintCompact(ServerAsJson(item));
}

std::string GetBBSUrl() {
    // Passes a pointer to the member, so that `CurrentValue` can read the same field from
    // whichever file it picks. The next three functions do the same.
    return VersionUpdateUtil::CurrentValue(&VersionData::BBSUrl);
}

std::string GetNoticeUrl() {
    return VersionUpdateUtil::CurrentValue(&VersionData::NoticeUrl);
}

std::string GetAppId() {
    return VersionUpdateUtil::CurrentValue(&VersionData::AppId);
}

std::string GetTaUpload() {
    return VersionUpdateUtil::CurrentValue(&VersionData::ta_Upload);
}

bool CheckIOSTSEnv() {
    const bool counts = Application::Current().platform == Platform::IPhone || IsEditor();
    // Only the exact text "1" turns this on, and on other platforms the result is false whatever
    // the files contain.
    return counts && VersionUpdateUtil::CurrentValue(&VersionData::IOSTsEnv) == "1";
}

std::optional<std::string> GetVersion() {
    const auto& data = Runtime::State<GlobalConst>().versionData;
    if (!data) return std::nullopt;
    const auto app = SplitFields(data->AppVersion, '.'), source = SplitFields(data->SourceVersion, '.');
    // Also keeps the indexes below in range.
    if (app.size() != 4 || source.size() != 4) return std::nullopt;
    return Format("{0}.{1}.{2}.{3}", app[0], app[1], app[2], source[3]);
}

std::string GetUrl_VersionFile(const std::string& url, const std::string& appversion, const std::string& filename) {
    // Nothing is inserted after `url`, so a separator must come from `url` or from
    // `VersionFolder`.
    return url + VersionUpdateUtil::VersionFolder() + "/" + appversion + "/" + filename;
}

void BackToVersionUpdate() {
    Manager::Terminate();
}

std::vector<std::string> GetSceneList() {
    std::vector<std::string> ids;
    // Without the manager the list is empty, just as for a table without rows.
    if (auto* tables = Manager::Get<ProfileManager>()) {
        for (const auto& scene : tables->GetSceneInfosInfos()) ids.push_back(std::to_string(scene.tblId));
    }
    return ids;
}

NoticeTexts GetNotice(const std::string& EnvName, int32_t type) {
    const NoticeManager* notices = NoticeManager::Instance();
    // `GetNoticeCoroutine` treats nullopt as "not yet" and asks again, so the manager may also
    // appear while it waits.
    return notices ? notices->GetNotices(EnvName, type) : std::nullopt;
}

void StartGetNoticeCoroutine(const Delegate<void(const NoticeTexts&)>& callback, const std::string& EnvName,
                             int32_t NoticeType) {
    if (auto* routines = Manager::Get<CoroutineManager>()) {
        // The coroutine takes its parameters by value, because it goes on after this call has
        // returned and the references may have become invalid.
        routines->StartCoroutine(GetNoticeCoroutine(callback, EnvName, NoticeType));
    }
}

void PingIP(const std::string& ip, int32_t timeout, const TextCallback& callback) {
    // Without the manager, `callback` isn't called.
    if (auto* probes = Manager::Get<PingIPAddressManager>()) probes->Ping(ip, timeout, callback);
}

// Scripts call these functions as `Util.GetServerInfo`, `Util.PingIP` and so on.
SCRIPT_TABLE(Util) {
    // No names are given here, so scripts use the C++ names. Renaming one of these functions
    // breaks the scripts that call it.
    exports.Function<&GetServerInfo>();
    exports.Function<&GetBBSUrl>();
    exports.Function<&GetNoticeUrl>();
    exports.Function<&GetAppId>();
    exports.Function<&GetTaUpload>();
    exports.Function<&CheckIOSTSEnv>();
    exports.Function<&GetVersion>();
    exports.Function<&GetSceneList>();
    exports.Function<&GetNotice>();
    exports.Function<&StartGetNoticeCoroutine>();
    exports.Function<&PingIP>();
}

}  // namespace Quillory
