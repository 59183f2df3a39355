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
    /// Web address where players get a new version of the application, such as "https://example.com/|3". The number is
    /// optional. With 1, the default, the browser opens the .apk file in this folder. With 2, the phone's host
    /// application downloads and installs the .apk file. With 3, the browser opens the address itself, such as a
    /// download page.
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
    /// The groups of telemetry events to send: a bit mask, written as a decimal number.
    std::string ta_Upload;
    std::map<std::string, ServerListData> ServerTypeMap;

    bool operator==(const VersionData&) const = default;

    /// Parses a version file. Returns false and clears all fields if it is malformed. Versions become parts of paths,
    /// so they may only contain letters, digits, ".", "-" and "_".
    bool Read(std::string_view text);
    std::string Print() const;

    /// Compares this version of the resources with the server's. Returns 0 if the server's isn't newer, 1 if only the
    /// last of its four numbers is higher, and 2 otherwise. The update treats 1 and 2 alike.
    int ComparSourceVersion(const VersionData& server) const;
};

/// Reads the servers from a game-info file, and makes them the only list in `lists`, under the key "CDN". If the file
/// contains no servers, `lists` stays as it is. Returns false if the text is malformed.
bool ReadGameInfo(std::string_view text, std::map<std::string, ServerListData>& lists);

}  // namespace Quillory
