#include "core/managers/PlayerPrefsManager.h"

#include "core/strings/StringFunctions.h"
#include "engine/content/Resources.h"
#include "engine/files/Preferences.h"

namespace Quillory {

/// Returns the name that `ResourceListFile` uses for the value's type.
static std::string_view TypeOf(const Preferences::Value& value) {
    constexpr std::string_view kTypes[] = {"int", "float", "string"};
    return kTypes[value.index()];
}

bool PlayerPrefsManager::Init() {
    retainKeys.clear();
    for (const std::string& line : SplitText(Resources::Text(ResourceListFile).value_or(""), "\n")) {
        const std::vector<std::string> parts = SplitText(line, ":");
        if (parts.size() == 2) retainKeys.emplace(parts[0], parts[1]);
    }
    return true;
}

void PlayerPrefsManager::ClearPrefsExceptRetain() {
    std::map<std::string, Preferences::Value> retained;
    for (const auto& [key, type] : retainKeys) {
        const auto value = Preferences::Find(key);
        if (value && TypeOf(*value) == type) retained.emplace(key, *value);
    }
    Preferences::DeleteAll();
    for (const auto& [key, value] : retained) Preferences::Set(key, value);
    Preferences::Save();
}

}  // namespace Quillory
