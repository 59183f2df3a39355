#include "app/DeviceFolder.h"

#include <cstdlib>
#include <filesystem>

#include "engine/files/Files.h"

namespace Quillory {

namespace fs = std::filesystem;

namespace {

constexpr const char* kMark = ".quillory";

}  // namespace

std::string ClaimDeviceFolder(const std::string& path) {
    std::error_code failure;
    const fs::path folder = fs::weakly_canonical(path, failure);
    const char* home = std::getenv("HOME");
    if (folder == folder.root_path() || (home && fs::equivalent(folder, home, failure))) {
        return path + " cannot belong to the game alone";
    }
    const std::string mark = folder / kMark;
    if (Files::Exists(mark)) return {};
    const std::vector<std::string> names = Files::List(folder);
    // A first start that was killed may have left a piece of the mark.
    if (!std::all_of(names.begin(), names.end(), [](const std::string& name) { return name.starts_with(kMark); })) {
        return path + " holds files of others; choose a new folder with --data";
    }
    if (!Files::Write(mark, "")) return "Cannot write into " + path;
    // It holds the id that a guest signs in with.
    fs::permissions(folder, fs::perms::owner_all, failure);
    return {};
}

}  // namespace Quillory
