#include "OutputFolder.h"

#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/Error.h"
#include "engine/files/Files.h"

namespace Quillory {

namespace fs = std::filesystem;

namespace {

[[noreturn]] void Fail(const std::string& path) {
    throw Error("Cannot write " + path + ": " + std::strerror(errno));
}

}  // namespace

OutputFolder::OutputFolder(std::string root) : mRoot(std::move(root)), mTemporaryFolder(mRoot + "/.quillory-packing/") {
    fs::create_directories(mRoot);
    mLock = ::open(mRoot.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (mLock < 0 || ::flock(mLock, LOCK_EX) != 0) Fail(mRoot);
    // Remove files left over from a run that was killed.
    fs::remove_all(mTemporaryFolder);
}

OutputFolder::~OutputFolder() {
    std::error_code ignored;
    fs::remove_all(mTemporaryFolder, ignored);
    ::close(mLock);
}

void OutputFolder::Keep(const std::string& path) {
    if (!mWritten.insert(RelativePath(path)).second) throw Error("Two files would be written to " + path);
}

void OutputFolder::Write(const std::string& path, const std::string& bytes) {
    Keep(path);
    const std::string file = RelativePath(path);
    if (Files::Read(path) == bytes) return;
    WriteTemporary(file, bytes);
    mNew.insert(file);
}

void OutputFolder::WriteNow(const std::string& path, const std::string& bytes) const {
    WriteTemporary(RelativePath(path), bytes);
    MoveToTarget(RelativePath(path));
}

void OutputFolder::Finish(const std::vector<std::string>& oldFiles) const {
    for (const std::string& file : oldFiles) {
        if (!mWritten.contains(file)) Remove(file);
    }
    for (const std::string& file : mNew) MoveToTarget(file);
}

std::string OutputFolder::RelativePath(const std::string& path) const {
    std::string below = path.substr(mRoot.size() + 1);
    if (("/" + below + "/").find("/../") != std::string::npos) throw Error(path + " is outside the target folder");
    return below;
}

void OutputFolder::WriteTemporary(const std::string& file, const std::string& bytes) const {
    // Don't use `Files::Write`, which would wait for the disk. Content that is lost can be packed again.
    const std::string path = mTemporaryFolder + file;
    fs::create_directories(fs::path(path).parent_path());
    std::ofstream stream(path, std::ios::binary);
    stream << bytes;
    stream.close();
    if (!stream) Fail(path);
}

void OutputFolder::MoveToTarget(const std::string& file) const {
    const std::string path = mRoot + "/" + file;
    fs::create_directories(fs::path(path).parent_path());
    if (::rename((mTemporaryFolder + file).c_str(), path.c_str()) != 0) Fail(path);
}

void OutputFolder::Remove(const std::string& file) const {
    fs::path path = mRoot + "/" + file;
    fs::remove(path);
    // Also remove folders that are now empty. Otherwise, a new file couldn't have the same name as an old folder.
    std::error_code full;
    while (!full && (path = path.parent_path()) != mRoot) fs::remove(path, full);
}

std::string StampOf(const std::string& path) {
    struct stat info {};
    if (::stat(path.c_str(), &info) != 0) return {};
    const auto text = [](auto value) { return std::to_string(value); };
    return text(info.st_size) + "-" + text(info.st_ino) + "-" + text(info.st_mtim.tv_sec) + "." +
           text(info.st_mtim.tv_nsec) + "-" + text(info.st_ctim.tv_sec) + "." + text(info.st_ctim.tv_nsec);
}

std::string ReadFileOrThrow(const std::string& path) {
    auto bytes = Files::Read(path);
    if (!bytes) throw Error("Cannot read " + path);
    return std::move(*bytes);
}

}  // namespace Quillory
