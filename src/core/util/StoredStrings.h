#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace Quillory {

namespace Util {

/// Stores a string in the preferences, but doesn't save them to disk yet.
void SetPersistenceString(const std::string& key, const std::string& text);
std::string GetPersistenceString(const std::string& key, const std::string& default_);

}  // namespace Util

/// Settings that can be changed by the player. Their defaults are in a file in `Resources`, the changed values in the
/// preferences.
class InitFileHandler {
public:
    using Table = std::map<std::string, std::string>;

    /// Returns the defaults, overridden by non-empty values from the preferences. Returns nullopt if there is no file
    /// for `path`.
    static std::optional<Table> Load(const std::string& path);
    static void Save(const Table& table);
};

/// Reads and writes text files. Doesn't create folders.
class FileDataManager {
public:
    static FileDataManager& sharedInstance();

    bool WriteFile(const std::string& directory, const std::string& fileName, const std::string& fileType,
                   std::string_view fileData);
    std::optional<std::string> ReadFile(const std::string& directory, const std::string& fileName,
                                        const std::string& fileType);
};

}  // namespace Quillory
