#pragma once

#include <string>

namespace Quillory {

/// Paths of the program's folders, without a trailing "/".
class Folders {
public:
    /// Folder with the files that were installed with the program. Read-only.
    static const std::string& ApplicationData();
    /// Folder with raw files that were installed with the program: "StreamingAssets" in `ApplicationData`.
    static const std::string& StreamingAssets();
    /// Writable folder that is kept between runs. Its subfolders may be cleared when a new version starts.
    static const std::string& PersistentData();

    static void SetApplicationData(const std::string& path);
    static void SetPersistentData(const std::string& path);
};

}  // namespace Quillory
