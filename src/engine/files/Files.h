#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Quillory {

/// Whole files and folders. What fails is an error line with the path and the reason; nothing throws.
class Files {
public:
    static bool Exists(const std::string& path);
    static bool FolderExists(const std::string& path);

    /// None for a missing file, which is not an error, and for one that cannot be read.
    static std::optional<std::string> Read(const std::string& path);
    /// Written beside and renamed: after a failure or a crash the old file is still whole. Makes the folder.
    static bool Write(const std::string& path, std::string_view bytes);
    /// Adds to the end; makes the file and its folder.
    static bool Append(const std::string& path, std::string_view bytes);

    static bool CreateFolder(const std::string& path);
    /// A file, or a folder with all that it holds. True when it is gone, also when it never was.
    static bool Delete(const std::string& path);
    /// The names in a folder, sorted; none when there is no such folder.
    static std::vector<std::string> List(const std::string& folder);
};

}  // namespace Quillory
