#pragma once

#include <string>

namespace Quillory {

/// The folders of the program's files. No path ends in "/".
class Folders {
public:
    /// Folder of the files that were installed with the program. Read only.
    static const std::string& ApplicationData();
    /// Folder of raw files that were installed with the program: `ApplicationData` + "/StreamingAssets".
    static const std::string& StreamingAssets();
    /// Writable folder that is kept between runs. Its subfolders may be cleared when a new version starts.
    static const std::string& PersistentData();

    static void SetApplicationData(const std::string& path);
    static void SetPersistentData(const std::string& path);
};

}  // namespace Quillory
