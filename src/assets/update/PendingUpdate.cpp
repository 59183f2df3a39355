#include "assets/update/PendingUpdate.h"

#include <cerrno>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

#include "assets/Utility.h"
#include "assets/update/VersionUpdateUtil.h"
#include "engine/base/Debug.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"

namespace Quillory {

namespace {

namespace fs = std::filesystem;

std::string Folder() {
    return Folders::PersistentData() + "/PendingUpdate";
}
std::string FilesFolder() {
    return Folder() + "/Files";
}
std::string VersionFile() {
    return Folder() + "/" + VersionUpdateUtil::VersionFilename;
}
std::string Mark() {
    return Folder() + "/Complete";
}

struct Step {
    fs::path from;
    fs::path to;
};

/// The version file is the last one. None when the folder cannot be read.
std::optional<std::vector<Step>> Steps() {
    std::vector<Step> steps;
    const fs::path target = Utility::realPersistentDataPath();
    std::error_code failure, unknown;
    for (fs::recursive_directory_iterator entry(FilesFolder(), failure), end; !failure && entry != end;
         entry.increment(failure)) {
        if (!entry->is_directory(unknown)) {
            steps.push_back({entry->path(), target / entry->path().lexically_relative(FilesFolder())});
        }
    }
    if (failure) return std::nullopt;
    if (Files::Exists(VersionFile())) steps.push_back({VersionFile(), VersionUpdateUtil::VersionFilePersistentPath()});
    return steps;
}

bool Fails(const Step& step, const std::string& why) {
    Debug::LogError("{0}: {1}", step.to.string(), why);
    return false;
}

/// Makes the folder. Whatever would stop the move is to be found ahead of the first one.
bool HasPlace(const Step& step) {
    const std::string folder = step.to.parent_path();
    struct stat own {}, others {};
    if (!Files::CreateFolder(folder)) return false;
    if (::access(folder.c_str(), W_OK | X_OK) != 0) return Fails(step, std::strerror(errno));
    if (Files::FolderExists(step.to)) return Fails(step, "is a folder");
    const bool known = ::stat(step.from.c_str(), &own) == 0 && ::stat(folder.c_str(), &others) == 0;
    return (known && own.st_dev == others.st_dev) || Fails(step, "lies on another disk");
}

bool Move(const Step& step) {
    std::error_code failure;
    fs::create_directories(step.to.parent_path(), failure);
    fs::rename(step.from, step.to, failure);
    return !failure || Fails(step, failure.message());
}

}  // namespace

std::string PendingUpdate::Begin() {
    return Finish() && Files::CreateFolder(FilesFolder()) ? FilesFolder() : std::string();
}

bool PendingUpdate::Complete(const VersionData& version) {
    if (!VersionUpdateUtil::WriteVersionData(version, VersionFile())) return false;
    const auto steps = Steps();
    if (!steps || !std::all_of(steps->begin(), steps->end(), HasPlace)) return false;
    return Files::Write(Mark(), "");
}

bool PendingUpdate::Finish() {
    if (Files::Exists(Mark())) {
        const auto steps = Steps();
        if (!steps || !std::all_of(steps->begin(), steps->end(), Move)) return false;
        if (!Files::Delete(Mark())) return false;
    }
    // What is left has no use; if it cannot go, it does no harm either.
    Files::Delete(Folder());
    return true;
}

}  // namespace Quillory
