#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/CoreServices.h"

namespace Quillory {
struct ServerItemData;
}

/// What scripts ask of the version files, and of the servers that those name. Where the server's, the device's and
/// the installed file differ, the first that says anything counts.
namespace Quillory {

/// As JSON; empty when no file has that type. The list of a game-info file stands for every type.
std::string GetServerInfo(const std::string& serverType);
/// One server of such a list.
std::string PrintServerItem(const ServerItemData& item);
std::string GetBBSUrl();
std::string GetNoticeUrl();
std::string GetAppId();
std::string GetTaUpload();
bool CheckIOSTSEnv();
/// Three parts of the application's version and the last of the resources'; none unless both have four.
std::optional<std::string> GetVersion();
std::string GetUrl_VersionFile(const std::string& url, const std::string& appversion, const std::string& filename);
/// Ends all managers.
void BackToVersionUpdate();
/// The ids of the scene table.
std::vector<std::string> GetSceneList();

using NoticeTexts = std::optional<std::vector<std::string>>;
NoticeTexts GetNotice(const std::string& EnvName, int32_t type);
/// Calls back as soon as there are notices, or with none after 2 s.
void StartGetNoticeCoroutine(const Delegate<void(const NoticeTexts&)>& callback, const std::string& EnvName,
                             int32_t NoticeType);

void PingIP(const std::string& ip, int32_t timeout, const TextCallback& callback);
constexpr int64_t GetCurStatePing() {
    return 10;
}

}  // namespace Quillory
