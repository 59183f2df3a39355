#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Quillory {

struct ServerItemData {
    std::string NameKey;
    std::string ServerUrl;
    std::string ChatUrl;
    std::string ServerID;
    std::string NoticeUrl;
    std::string QuilloryAppID;

    bool operator==(const ServerItemData&) const = default;
};

struct ServerListData {
    std::string ServerType;
    std::vector<ServerItemData> ServerInfoList;

    bool operator==(const ServerListData&) const = default;
};

/// Content of a version file: versions and addresses of the application, its resources and its servers.
struct VersionData {
    std::string AppVersion;
    /// Address of a new version of the application, optionally followed by "|" and a number that says how to get it.
    std::string AppUrl;
    /// Version of the resources: four numbers, such as "1.0.3.12".
    std::string SourceVersion;
    /// Address of the update server; ends in "/".
    std::string SourceUrl;
    std::string LoginUrl;
    std::string BBSUrl;
    std::string NoticeUrl;
    std::string ServerInfoUrl;
    std::string AppId;
    std::string IOSTsEnv;
    /// Decimal bit mask of the groups of telemetry events that are sent.
    std::string ta_Upload;
    std::map<std::string, ServerListData> ServerTypeMap;

    bool operator==(const VersionData&) const = default;

    /// Parses a version file. Returns false and clears all fields if it is malformed. Versions become parts of paths,
    /// so they may only contain letters, digits, ".", "-" and "_".
    bool Read(std::string_view text);
    std::string Print() const;

    /// Whether the server's resources are newer: 0 if not, 1 if only the last number differs, 2 otherwise.
    int ComparSourceVersion(const VersionData& server) const;
};

/// Replaces `lists` with the server list of a game-info file, under the key "CDN". If the file contains no servers,
/// `lists` stays as it is. Returns false if the text is malformed.
bool ReadGameInfo(std::string_view text, std::map<std::string, ServerListData>& lists);

}  // namespace Quillory
