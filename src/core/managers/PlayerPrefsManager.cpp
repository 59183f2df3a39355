#include "core/managers/PlayerPrefsManager.h"

#include "engine/files/Preferences.h"
#include "engine/files/Resources.h"

namespace Quillory {

namespace {

/// Without the empty parts.
std::vector<std::string> Split(std::string_view text, char at) {
    std::vector<std::string> parts;
    while (!text.empty()) {
        const size_t end = std::min(text.find(at), text.size());
        if (end > 0) parts.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return parts;
}

}  // namespace

bool PlayerPrefsManager::Init() {
    retainKeys.clear();
    for (const std::string& line : Split(Resources::Text(ResourceListFile).value_or(""), '\n')) {
        const std::vector<std::string> parts = Split(line, ':');
        if (parts.size() == 2) retainKeys.emplace(parts[0], parts[1]);
    }
    return true;
}

void PlayerPrefsManager::ClearPrefsExceptRetain() {
    std::vector<std::function<void()>> kept;
    for (const auto& [key, type] : retainKeys) {
        if (!Preferences::HasKey(key)) continue;
        if (type == "int") {
            kept.emplace_back([key, value = Preferences::GetInt(key)] { Preferences::SetInt(key, value); });
        } else if (type == "float") {
            kept.emplace_back([key, value = Preferences::GetFloat(key)] { Preferences::SetFloat(key, value); });
        } else if (type == "string") {
            kept.emplace_back([key, value = Preferences::GetString(key)] { Preferences::SetString(key, value); });
        }
    }
    Preferences::DeleteAll();
    for (const auto& restore : kept) restore();
    Preferences::Save();
}

}  // namespace Quillory
