/*
 * Keeps settings in the preferences and text files in existing folders. `InitFileHandler::Load`
 * reads the defaults from a resource and lays the stored values over them; `Save` stores a table
 * under the same keys, so that the next `Load` picks it up. The keys have no prefix, so they share
 * one namespace with those of `SetPersistenceString`.
 */
#include "core/util/StoredStrings.h"

#include "core/strings/ByteReader.h"
#include "core/util/FileFunctions.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/content/Resources.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"

namespace Quillory {

void Util::SetPersistenceString(const std::string& key, const std::string& text) {
    Preferences::SetString(key, text);
}

std::string Util::GetPersistenceString(const std::string& key, const std::string& default_) {
    const std::optional<Preferences::Value> stored = Preferences::Find(key);
    // The preference may hold a value of another type than string; `visit` formats whichever it is
    // as text.
    return stored ? std::visit([](const auto& value) { return Format("{0}", value); }, *stored) : default_;
}

std::optional<InitFileHandler::Table> InitFileHandler::Load(const std::string& path) {
    auto text = Resources::Text(path);
    if (!text) return std::nullopt;
    Table table = ByteReader(std::move(*text)).ReadDictionary();
    // Only keys of the defaults are looked up, so a stored key that the file lacks doesn't appear
    // in the table.
    for (auto& [key, value] : table) {
        const std::string stored = Preferences::GetString(key);
        if (!stored.empty()) value = stored;
    }
    return table;
}

void InitFileHandler::Save(const Table& table) {
    if (table.empty()) return;
    for (const auto& [key, value] : table) Preferences::SetString(key, value);
    Preferences::Save();
}

FileDataManager& FileDataManager::sharedInstance() {
    return Runtime::State<FileDataManager>();
}

bool FileDataManager::WriteFile(const std::string& directory, const std::string& fileName, const std::string& fileType,
                                std::string_view fileData) {
    if (Files::FolderExists(directory)) {
        return Files::Write(Format("{0}/{1}.{2}", directory, fileName, fileType), fileData);
    }
    Debug::LogError("Unable to create file as the directory {0} does not exist", directory);
    return false;
}

std::optional<std::string> FileDataManager::ReadFile(const std::string& directory, const std::string& fileName,
                                                     const std::string& fileType) {
    const std::string path = Format("{0}/{1}.{2}", directory, fileName, fileType);
    // Tells a missing file, which gives nullopt, from an empty one, which gives an empty string.
    if (!Files::Exists(path)) return std::nullopt;
    return ReadAllText(path);
}

}  // namespace Quillory
