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

/// What a version file says: of the application, its resources and its servers.
struct VersionData {
    std::string AppVersion;
    /// The address of a new application, and after a "|" how it is had from there.
    std::string AppUrl;
    /// The version of the resources, four numbers: "1.0.3.12".
    std::string SourceVersion;
    /// The address of the update server; ends in "/".
    std::string SourceUrl;
    std::string LoginUrl;
    std::string BBSUrl;
    std::string NoticeUrl;
    std::string ServerInfoUrl;
    std::string AppId;
    std::string IOSTsEnv;
    /// Which groups of telemetry events are sent, as a decimal bit mask.
    std::string ta_Upload;
    std::map<std::string, ServerListData> ServerTypeMap;

    bool operator==(const VersionData&) const = default;

    /// Fills this from the text of a version file; false, and empty, for a broken one. The versions become parts of
    /// paths, so only letters, digits, ".", "-" and "_" are accepted in them.
    bool Read(std::string_view text);
    std::string Print() const;

    /// Whether the other's resources are newer than these: 0 no, 1 in the last number only, 2 yes.
    int ComparSourceVersion(const VersionData& server) const;
};

/// The server list of a game-info file under "CDN", in place of what the map holds. False for a broken text; a file
/// without servers changes nothing.
bool ReadGameInfo(std::string_view text, std::map<std::string, ServerListData>& lists);

}  // namespace Quillory
