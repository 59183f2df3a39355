#include "OutputFolder.h"

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/Error.h"
#include "engine/files/Files.h"

namespace Quillory {

namespace fs = std::filesystem;

void OutputFolder::Write(const std::string& path, const std::string& bytes) {
    if (!mWritten.insert(path).second) throw Error("Two files would be written to " + path);
    if (const auto old = Files::Read(path); old == bytes) return;
    // Not `Files::Write`, which waits for the disk: a packed folder can always be made again.
    fs::create_directories(fs::path(path).parent_path());
    const std::string beside = path + "." + std::to_string(::getpid()) + ".new";
    std::ofstream file(beside, std::ios::binary);
    file << bytes;
    file.close();
    if (!file || ::rename(beside.c_str(), path.c_str()) != 0) {
        throw Error("Cannot write " + path + ": " + std::strerror(errno));
    }
}

void OutputFolder::RemoveOthers() const {
    for (const std::string& path : mBefore) {
        if (!mWritten.contains(path)) fs::remove(path);
    }
}

std::string StampOf(const std::string& path) {
    struct stat info {};
    if (::stat(path.c_str(), &info) != 0) return {};
    const auto text = [](auto value) { return std::to_string(value); };
    return text(info.st_size) + "-" + text(info.st_ino) + "-" + text(info.st_mtim.tv_sec) + "." +
           text(info.st_mtim.tv_nsec) + "-" + text(info.st_ctim.tv_sec) + "." + text(info.st_ctim.tv_nsec);
}

std::string ReadWhole(const std::string& path) {
    auto bytes = Files::Read(path);
    if (!bytes) throw Error("Cannot read " + path);
    return std::move(*bytes);
}

}  // namespace Quillory
