#include "app/DeviceFolder.h"

#include <cstdlib>
#include <filesystem>

#include "engine/files/Files.h"

namespace Quillory {

namespace fs = std::filesystem;

std::string ClaimDeviceFolder(const std::string& path) {
    std::error_code failure;
    const fs::path folder = fs::weakly_canonical(path, failure);
    const char* home = std::getenv("HOME");
    if (folder == folder.root_path() || (home && fs::equivalent(folder, home, failure))) {
        return path + " cannot belong to the game alone";
    }
    const std::string mark = folder / ".quillory";
    if (Files::Exists(mark)) return {};
    if (fs::exists(folder, failure) && !fs::is_empty(folder, failure)) {
        return path + " holds files of others; choose a new folder with --data";
    }
    return Files::Write(mark, "") ? "" : "Cannot write into " + path;
}

}  // namespace Quillory
