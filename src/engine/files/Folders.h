#pragma once

#include <string>

namespace Quillory {

/// Where the program's files lie. No path ends in "/".
class Folders {
public:
    /// What was installed with the program; read only.
    static const std::string& ApplicationData();
    /// Files that are installed to be read as they are, `ApplicationData` + "/StreamingAssets".
    static const std::string& StreamingAssets();
    /// Writable, kept between runs. Folders in it may be cleared when a new version starts.
    static const std::string& PersistentData();

    static void SetApplicationData(const std::string& path);
    static void SetPersistentData(const std::string& path);
};

}  // namespace Quillory
