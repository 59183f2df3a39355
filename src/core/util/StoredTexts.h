#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace Quillory {

namespace Util {

/// Puts a text into the preferences, which the caller saves.
void SetPersistenceString(const std::string& key, const std::string& text);
std::string GetPersistenceString(const std::string& key, const std::string& default_);

}  // namespace Util

/// Settings whose defaults belong to the program and whose choices lie in the preferences.
class InitFileHandler {
public:
    using Table = std::map<std::string, std::string>;

    /// The settings as they are chosen; none when the program has no such text. An empty choice counts as none.
    static std::optional<Table> Load(const std::string& path);
    static void Save(const Table& table);
};

/// Named text files in a folder that exists already.
class FileDataManager {
public:
    static FileDataManager& sharedInstance();

    bool WriteFile(const std::string& directory, const std::string& fileName, const std::string& fileType,
                   std::string_view fileData);
    std::optional<std::string> ReadFile(const std::string& directory, const std::string& fileName,
                                        const std::string& fileType);
};

}  // namespace Quillory
