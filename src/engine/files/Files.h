#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Quillory {

/// Reads and writes whole files. Never throws. Errors are logged with the path and the reason.
class Files {
public:
    static bool Exists(const std::string& path);
    static bool FolderExists(const std::string& path);

    /// Returns nothing if the file is missing or can't be read. A missing file isn't logged as an error.
    static std::optional<std::string> Read(const std::string& path);
    /// Writes a temporary file and renames it, so that the old file survives an error or a crash. Creates the folder if
    /// necessary.
    static bool Write(const std::string& path, std::string_view bytes);
    /// Appends to the file. Creates it and its folder if necessary.
    static bool Append(const std::string& path, std::string_view bytes);

    static bool CreateFolder(const std::string& path);
    /// Deletes a file, or a folder with all its contents. Also returns true if the path didn't exist.
    static bool Delete(const std::string& path);
    /// Returns the sorted names of a folder's entries. Empty if the folder doesn't exist.
    static std::vector<std::string> List(const std::string& folder);
};

}  // namespace Quillory
