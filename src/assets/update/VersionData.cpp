#include "assets/update/VersionData.h"

#include <pugixml.hpp>
#include <sstream>

#include "core/strings/ParseNumber.h"
#include "engine/base/Debug.h"

namespace Quillory {

namespace {

struct Attribute {
    const char* name;
    std::string VersionData::*field;
};

// clang-format off
constexpr Attribute kAttributes[] = {
    {"AppVersion", &VersionData::AppVersion},       {"AppUrl", &VersionData::AppUrl},
    {"SourceVersion", &VersionData::SourceVersion}, {"SourceUrl", &VersionData::SourceUrl},
    {"BBSUrl", &VersionData::BBSUrl},               {"NoticeUrl", &VersionData::NoticeUrl},
    {"AppId", &VersionData::AppId},                 {"ServerInfoUrl", &VersionData::ServerInfoUrl},
    {"IOSTsEnv", &VersionData::IOSTsEnv},           {"TAUpload", &VersionData::ta_Upload},
};
// clang-format on

struct ItemAttribute {
    const char* name;
    /// The attribute's name in a game-info file.
    const char* gameInfoName;
    std::string ServerItemData::*field;
};

constexpr ItemAttribute kItemAttributes[] = {
    {"NameKey", "EnvName", &ServerItemData::NameKey},
    {"ServerUrl", "LoginUrl", &ServerItemData::ServerUrl},
    {"ChatUrl", "ChatUrl", &ServerItemData::ChatUrl},
    {"ServerID", "AreaId", &ServerItemData::ServerID},
    {"NoticeUrl", "NoticeUrl", &ServerItemData::NoticeUrl},
    {"QuilloryAppID", "QuilloryAppID", &ServerItemData::QuilloryAppID},
};

/// Finds server lists and their servers at any depth. Lists can contain other lists. If several lists have the same
/// type, only the first one is used.
class ServerLists final : public pugi::xml_tree_walker {
public:
    explicit ServerLists(std::map<std::string, ServerListData>& lists) : mLists(lists) {}

private:
    /// Called for each node of the file. Returning true continues with the next one.
    bool for_each(pugi::xml_node& node) override {
        // Lists can contain other lists. Close those that don't contain this node.
        while (!mOpen.empty() && mOpen.back().depth >= depth()) mOpen.pop_back();

        if (node.name() == std::string_view("ServerList")) {
            // If a type is listed twice, only its first list counts. The servers in the others are ignored.
            const std::string type = node.attribute("type").value();
            const auto [entry, isFirst] = mLists.try_emplace(type, ServerListData{type, {}});
            mOpen.push_back({.depth = depth(), .servers = isFirst ? &entry->second : nullptr});
        } else if (node.name() == std::string_view("Info")) {
            ServerListData* servers = mOpen.empty() ? nullptr : mOpen.back().servers;
            if (!servers) return true;
            ServerItemData& item = servers->ServerInfoList.emplace_back();
            for (const auto& entry : kItemAttributes) item.*entry.field = node.attribute(entry.name).value();
        }
        return true;
    }

    struct OpenList {
        /// Depth of the "ServerList" element in the document.
        int depth;
        /// Receives the servers in the element. Null if they are ignored, because there was a list of the same type
        /// before.
        ServerListData* servers;
    };

    std::map<std::string, ServerListData>& mLists;
    /// The "ServerList" elements that enclose the current node, outermost first.
    std::vector<OpenList> mOpen;
};

/// Returns whether a version can be used as a part of a path.
bool IsSafeVersion(std::string_view version) {
    const auto isSafe = [](unsigned char c) { return std::isalnum(c) || c == '.' || c == '-' || c == '_'; };
    return std::all_of(version.begin(), version.end(), isSafe) && version.find("..") == version.npos && version != ".";
}

bool Parse(std::string_view text, pugi::xml_document& document) {
    if (text.empty()) return false;
    if (document.load_buffer(text.data(), text.size()) && document.document_element()) return true;
    Debug::LogError(text);
    return false;
}

}  // namespace

bool VersionData::Read(std::string_view text) {
    *this = {};
    pugi::xml_document document;
    if (!Parse(text, document)) return false;
    pugi::xml_node root = document.document_element();
    VersionData read;
    for (const auto& [name, field] : kAttributes) read.*field = root.attribute(name).value();
    if (!IsSafeVersion(read.AppVersion) || !IsSafeVersion(read.SourceVersion)) {
        Debug::LogError("Invalid version: {0} {1}", read.AppVersion, read.SourceVersion);
        return false;
    }
    ServerLists lists(read.ServerTypeMap);
    root.traverse(lists);
    *this = std::move(read);
    return true;
}

std::string VersionData::Print() const {
    pugi::xml_document document;
    pugi::xml_node root = document.append_child("VersionData");
    for (const auto& [name, field] : kAttributes) root.append_attribute(name) = (this->*field).c_str();
    for (const auto& [type, list] : ServerTypeMap) {
        pugi::xml_node node = root.append_child("ServerList");
        node.append_attribute("type") = type.c_str();
        for (const ServerItemData& item : list.ServerInfoList) {
            pugi::xml_node info = node.append_child("Info");
            for (const auto& entry : kItemAttributes) info.append_attribute(entry.name) = (item.*entry.field).c_str();
        }
    }
    std::ostringstream text;
    document.save(text, "  ");
    return text.str();
}

int VersionData::ComparSourceVersion(const VersionData& server) const {
    constexpr int kNotNewer = 0, kLastNumberIsHigher = 1, kNewer = 2;
    const auto localParts = SplitFields(SourceVersion, '.'), serverParts = SplitFields(server.SourceVersion, '.');
    // A malformed version is older than any other.
    if (serverParts.size() != 4) return kNotNewer;
    if (localParts.size() != 4) return kNewer;

    // The first different number decides. Parts that aren't numbers are skipped.
    for (size_t i = 0; i < 4; ++i) {
        const auto localPart = ParseInteger<int32_t>(localParts[i]), serverPart = ParseInteger<int32_t>(serverParts[i]);
        if (!localPart || !serverPart || *localPart == *serverPart) continue;
        if (*localPart > *serverPart) return kNotNewer;
        const bool isLastNumber = i == 3;
        return isLastNumber ? kLastNumberIsHigher : kNewer;
    }
    return kNotNewer;
}

bool ReadGameInfo(std::string_view text, std::map<std::string, ServerListData>& lists) {
    pugi::xml_document document;
    if (!Parse(text, document)) return false;
    const auto servers = document.document_element().select_nodes(".//Info");
    if (servers.empty()) return true;
    ServerListData list{"CDN", {}};
    for (const auto& info : servers) {
        ServerItemData& item = list.ServerInfoList.emplace_back();
        for (const auto& entry : kItemAttributes) item.*entry.field = info.node().attribute(entry.gameInfoName).value();
    }
    lists = {{list.ServerType, list}};
    return true;
}

}  // namespace Quillory
