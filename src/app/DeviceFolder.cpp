#include "app/DeviceFolder.h"

#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/Runtime.h"
#include "engine/files/Descriptor.h"
#include "engine/files/Files.h"

namespace Quillory {

namespace fs = std::filesystem;

namespace {

constexpr const char* kMarker = ".quillory";

/// Keeps the device folder locked. The system releases the lock when the process ends, even after a crash.
struct DeviceLock {
    std::optional<Descriptor> marker;
};

bool IsRootOrHome(const fs::path& folder) {
    std::error_code failure;
    const char* home = std::getenv("HOME");
    return folder == folder.root_path() || (home && fs::equivalent(folder, home, failure));
}

bool BelongsToUser(const std::string& folder) {
    struct stat info {};
    return ::stat(folder.c_str(), &info) == 0 && info.st_uid == ::geteuid();
}

}  // namespace

std::string ClaimDeviceFolder(const std::string& path) {
    std::error_code failure;
    const fs::path folder = fs::weakly_canonical(path, failure);
    if (IsRootOrHome(folder)) return path + " cannot be the game's own folder";
    const std::string marker = folder / kMarker;
    const std::vector<std::string> names = Files::List(folder);
    if (!Files::Exists(marker) && !names.empty()) {
        return path + " contains other files; choose a new folder with --data";
    }
    if (!Files::CreateFolder(folder)) return "Cannot write to " + path;
    if (!BelongsToUser(folder)) return path + " belongs to another user; choose a new folder with --data";
    // Keep other users out: the folder contains scripts, and the ID with which a guest signs in. Ignore a failure,
    // because some file systems don't support permissions.
    fs::permissions(folder, fs::perms::owner_all, failure);
    // Never replace this file: the lock belongs to the file, not to its name.
    auto& lock = Runtime::State<DeviceLock>().marker;
    lock.emplace(marker, O_RDONLY | O_CREAT);
    if (!*lock) return "Cannot write to " + path;
    if (!lock->Lock()) return "Another game is running in " + path + "; choose another folder with --data";
    return {};
}

}  // namespace Quillory
