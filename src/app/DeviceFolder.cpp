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

constexpr const char* kMark = ".quillory";

/// Given back with the end of the run, however it ends.
struct DeviceLock {
    std::optional<Descriptor> mark;
};

bool IsOwn(const std::string& folder) {
    struct stat info {};
    return ::stat(folder.c_str(), &info) == 0 && info.st_uid == ::geteuid();
}

}  // namespace

std::string ClaimDeviceFolder(const std::string& path) {
    std::error_code failure;
    const fs::path folder = fs::weakly_canonical(path, failure);
    const char* home = std::getenv("HOME");
    if (folder == folder.root_path() || (home && fs::equivalent(folder, home, failure))) {
        return path + " cannot belong to the game alone";
    }
    const std::string mark = folder / kMark;
    const std::vector<std::string> names = Files::List(folder);
    if (!Files::Exists(mark) && !names.empty()) {
        return path + " holds files of others; choose a new folder with --data";
    }
    if (!Files::CreateFolder(folder)) return "Cannot write into " + path;
    if (!IsOwn(folder)) return path + " belongs to another user; choose a new folder with --data";
    // It holds the id that a guest signs in with, and scripts. Not every disk knows rights.
    fs::permissions(folder, fs::perms::owner_all, failure);
    // Never written anew: the lock is on the file, not on its name.
    auto& lock = Runtime::State<DeviceLock>().mark;
    lock.emplace(mark, O_RDONLY | O_CREAT);
    if (!*lock) return "Cannot write into " + path;
    if (!lock->Lock()) return "Another game is running in " + path + "; choose another folder with --data";
    return {};
}

}  // namespace Quillory
