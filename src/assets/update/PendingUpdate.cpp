#include "assets/update/PendingUpdate.h"

#include <cerrno>
#include <filesystem>
#include <set>
#include <sys/stat.h>
#include <unistd.h>

#include "assets/Utility.h"
#include "assets/update/UpdateTrial.h"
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
std::string MarkersFolder() {
    return Folder() + "/Trial";
}
std::string VersionFile() {
    return Folder() + "/" + VersionUpdateUtil::VersionFilename;
}
std::string CompleteMarkerPath() {
    return Folder() + "/Complete";
}

struct Step {
    fs::path from;
    fs::path to;
};

bool LogFailure(const fs::path& path, const std::string& why) {
    Debug::LogError("{0}: {1}", path.string(), why);
    return false;
}

bool AddFiles(const std::string& folder, const fs::path& target, std::vector<Step>& steps) {
    std::error_code failure, unknown;
    for (fs::recursive_directory_iterator entry(folder, failure), end; !failure && entry != end;
         entry.increment(failure)) {
        if (!entry->is_directory(unknown)) {
            steps.push_back({entry->path(), target / entry->path().lexically_relative(folder)});
        }
    }
    return !failure || LogFailure(folder, failure.message());
}

/// Returns the files to move, or nullopt if a folder can't be read. The marker files of `UpdateTrial` come first, the
/// version file last. Updates that were unpacked by older versions of the program have no marker files.
std::optional<std::vector<Step>> Steps() {
    std::vector<Step> steps;
    const bool marked = Files::FolderExists(MarkersFolder());
    if (marked && !AddFiles(MarkersFolder(), UpdateTrial::Folder(), steps)) return std::nullopt;
    if (!AddFiles(FilesFolder(), Utility::realPersistentDataPath(), steps)) return std::nullopt;
    if (Files::Exists(VersionFile())) steps.push_back({VersionFile(), VersionUpdateUtil::VersionFilePersistentPath()});
    return steps;
}

/// Whether the path has the name of a bundle or of a list of bundles.
bool IsBundle(const fs::path& path) {
    const std::string name = path.filename();
    return name.find(".vessand") != name.npos || name.ends_with(".txt") || name == Utility::GetPlatformName();
}

bool ContainsBundles(const fs::path& folder) {
    std::error_code failure;
    for (fs::recursive_directory_iterator entry(folder, failure), end; !failure && entry != end;
         entry.increment(failure)) {
        if (IsBundle(entry->path())) return true;
    }
    return bool(failure);
}

/// Returns the file that keeps `folder` from being created, or an empty path.
fs::path FindBlockingFile(fs::path folder) {
    std::error_code unknown;
    while (!fs::exists(folder, unknown) && folder.has_relative_path()) folder = folder.parent_path();
    return fs::is_directory(folder, unknown) ? fs::path() : folder;
}

/// Whether files can be moved into the folder. Creates the folder, unless a file with the same name has to be deleted
/// first.
bool CanMoveInto(const fs::path& folder) {
    const fs::path file = FindBlockingFile(folder);
    if (!file.empty()) return !IsBundle(file) || LogFailure(file, "is a file");
    struct stat ownStat {};
    struct stat folderStat {};
    if (!Files::CreateFolder(folder)) return false;
    if (::access(folder.c_str(), W_OK | X_OK) != 0) return LogFailure(folder, std::strerror(errno));
    const bool hasBoth = ::stat(FilesFolder().c_str(), &ownStat) == 0 && ::stat(folder.c_str(), &folderStat) == 0;
    return (hasBoth && ownStat.st_dev == folderStat.st_dev) || LogFailure(folder, "is on another disk");
}

/// Whether every file can be moved. Checked before the first move, so that the update doesn't fail halfway. A faulty
/// archive may have left a folder where a file belongs, or vice versa. This is only an obstacle if deleting it would
/// delete bundles.
bool CanMoveAll(const std::vector<Step>& steps) {
    std::set<fs::path> folders;
    for (const Step& step : steps) {
        const fs::path folder = step.to.parent_path();
        if (folders.insert(folder).second && !CanMoveInto(folder)) return false;
        if (Files::FolderExists(step.to) && !IsBundle(step.to) && ContainsBundles(step.to)) {
            return LogFailure(step.to, "is a folder");
        }
    }
    return true;
}

bool MakeFolder(const fs::path& folder) {
    const fs::path file = FindBlockingFile(folder);
    return (file.empty() || Files::Delete(file)) && Files::CreateFolder(folder);
}

bool Move(const Step& step) {
    std::error_code failure, unknown;
    fs::rename(step.from, step.to, failure);
    if (failure && fs::is_directory(step.to, unknown)) {
        Files::Delete(step.to);
        fs::rename(step.from, step.to, failure);
    }
    return !failure || LogFailure(step.to, failure.message());
}

bool MoveAll(const std::vector<Step>& steps, std::atomic<float>* progress) {
    std::set<fs::path> folders;
    for (size_t i = 0; i < steps.size(); ++i) {
        const fs::path folder = steps[i].to.parent_path();
        if (folders.insert(folder).second && !MakeFolder(folder)) return false;
        if (!Move(steps[i])) return false;
        if (progress) *progress = static_cast<float>(i + 1) / static_cast<float>(steps.size());
    }
    return true;
}

}  // namespace

std::string PendingUpdate::Begin() {
    return Finish() && Files::CreateFolder(FilesFolder()) ? FilesFolder() : std::string();
}

bool PendingUpdate::Complete(const VersionData& version, const std::string& archive, const std::string& md5) {
    if (!UpdateTrial::WriteMarkers(MarkersFolder(), archive, md5)) return false;
    if (!VersionUpdateUtil::WriteVersionData(version, VersionFile())) return false;
    const auto steps = Steps();
    return steps && CanMoveAll(*steps) && Files::Write(CompleteMarkerPath(), "");
}

bool PendingUpdate::Finish(std::atomic<float>* progress) {
    if (Files::Exists(CompleteMarkerPath())) {
        const auto steps = Steps();
        if (!steps || !MoveAll(*steps, progress) || !Files::Delete(CompleteMarkerPath())) return false;
    }
    // The remaining files are no longer needed. They do no harm if they can't be deleted.
    Files::Delete(Folder());
    return true;
}

void PendingUpdate::Discard() {
    Files::Delete(CompleteMarkerPath());
    Files::Delete(Folder());
}

}  // namespace Quillory
