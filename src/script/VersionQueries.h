#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/CoreServices.h"

namespace Quillory {
struct ServerItemData;
}

/// Lets scripts read the version files and the server lists in them. Each value comes from the first of these files
/// that contains it: the one from the update server, the one saved by the last update, the one installed with the game.
namespace Quillory {

/// Returns the list of servers of this type as JSON, or an empty string if no version file contains one. If a separate
/// list of servers was downloaded at startup, returns that list instead, whatever the type.
std::string GetServerInfo(const std::string& serverType);
/// Returns a server as JSON, in the same format as the entries in the result of `GetServerInfo`.
std::string PrintServerItem(const ServerItemData& item);
std::string GetBBSUrl();
std::string GetNoticeUrl();
std::string GetAppId();
std::string GetTaUpload();
bool CheckIOSTSEnv();
/// Returns the first three parts of the application's version, followed by the last part of the resources' version.
/// Nullopt unless both have four parts.
std::optional<std::string> GetVersion();
std::string GetUrl_VersionFile(const std::string& url, const std::string& appversion, const std::string& filename);
/// Despite its name, only terminates all managers. Doesn't start the version update.
void BackToVersionUpdate();
/// Returns the IDs of all rows of the table SceneInfos.
std::vector<std::string> GetSceneList();

using NoticeTexts = std::optional<std::vector<std::string>>;
NoticeTexts GetNotice(const std::string& EnvName, int32_t type);
/// Calls `callback` with the notices once there are any, or with nullopt after 2 seconds.
void StartGetNoticeCoroutine(const Delegate<void(const NoticeTexts&)>& callback, const std::string& EnvName,
                             int32_t NoticeType);

void PingIP(const std::string& ip, int32_t timeout, const TextCallback& callback);
constexpr int64_t GetCurStatePing() {
    return 10;
}

}  // namespace Quillory
