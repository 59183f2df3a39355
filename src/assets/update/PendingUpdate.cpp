#include "assets/update/PendingUpdate.h"

#include <fcntl.h>
#include <filesystem>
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

/// The mark must not reach the disk ahead of the files.
void Flush(const std::string& folder) {
    const int place = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY);
    if (place < 0) return;
    ::syncfs(place);
    ::close(place);
}

bool Move(const fs::path& from, const fs::path& to) {
    std::error_code failure;
    fs::create_directories(to.parent_path(), failure);
    fs::rename(from, to, failure);
    if (failure) Debug::LogError("{0}: {1}", to.string(), failure.message());
    return !failure;
}

bool MoveFiles(const fs::path& source, const fs::path& target) {
    std::error_code failure;
    std::vector<fs::path> files;
    for (fs::recursive_directory_iterator entry(source, failure), end; !failure && entry != end; entry.increment(failure)) {
        if (entry->is_regular_file(failure)) files.push_back(entry->path());
    }
    return std::all_of(files.begin(), files.end(),
                       [&](const fs::path& file) { return Move(file, target / file.lexically_relative(source)); });
}

}  // namespace

std::string PendingUpdate::Begin() {
    Files::Delete(Folder());
    Files::CreateFolder(FilesFolder());
    return FilesFolder();
}

bool PendingUpdate::Complete(const VersionData& version) {
    if (!VersionUpdateUtil::WriteVersionData(version, VersionFile())) return false;
    Flush(Folder());
    return Files::Write(Mark(), "");
}

bool PendingUpdate::Finish() {
    if (!Files::Exists(Mark())) return true;
    if (!MoveFiles(FilesFolder(), Utility::realPersistentDataPath())) return false;
    if (Files::Exists(VersionFile()) && !Move(VersionFile(), VersionUpdateUtil::VersionFilePersistentPath())) return false;
    return Files::Delete(Mark()) && Files::Delete(Folder());
}

}  // namespace Quillory
