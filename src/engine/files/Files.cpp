#include "engine/files/Files.h"

#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

#include "engine/base/Debug.h"
#include "engine/files/Descriptor.h"

namespace Quillory {

namespace fs = std::filesystem;

namespace {

bool Failed(const char* what, const std::string& path, const std::string& reason = std::strerror(errno)) {
    Debug::LogError("Cannot {0} {1}: {2}", what, path, reason);
    return false;
}

bool CreateFolderOf(const std::string& path) {
    const size_t slash = path.rfind('/');
    return slash == path.npos || slash == 0 || Files::CreateFolder(path.substr(0, slash));
}

bool WriteWhole(const std::string& path, std::string_view bytes) {
    Descriptor file(path, O_WRONLY | O_CREAT | O_TRUNC);
    return file && file.Write(bytes) && file.Sync() && file.Close();
}

}  // namespace

bool Files::Exists(const std::string& path) {
    std::error_code failure;
    return fs::exists(path, failure) && !fs::is_directory(path, failure);
}

bool Files::FolderExists(const std::string& path) {
    std::error_code failure;
    return fs::is_directory(path, failure);
}

std::optional<std::string> Files::Read(const std::string& path) {
    Descriptor file(path, O_RDONLY);
    if (!file && errno == ENOENT) return std::nullopt;
    std::error_code unknown;
    const auto size = fs::file_size(path, unknown);
    // Allocate one byte more than the file's size, so that the end of the file is detected without growing the string.
    std::string bytes(unknown ? 0 : size + 1, '\0');
    if (file && file.ReadAll(bytes)) return bytes;
    Failed("read", path);
    return std::nullopt;
}

bool Files::Write(const std::string& path, std::string_view bytes) {
    if (!CreateFolderOf(path)) return false;
    // Add the process ID to the name, because another running game may be writing the same file.
    const std::string temporary = path + "." + std::to_string(::getpid()) + ".new";
    if (WriteWhole(temporary, bytes) && ::rename(temporary.c_str(), path.c_str()) == 0) return true;
    const std::string reason = std::strerror(errno);
    ::unlink(temporary.c_str());
    return Failed("write", path, reason);
}

bool Files::Append(const std::string& path, std::string_view bytes) {
    if (!CreateFolderOf(path)) return false;
    Descriptor file(path, O_WRONLY | O_CREAT | O_APPEND);
    return (file && file.Write(bytes) && file.Close()) || Failed("write", path);
}

bool Files::CreateFolder(const std::string& path) {
    std::error_code failure;
    fs::create_directories(path, failure);
    return !failure || Failed("create folder", path, failure.message());
}

bool Files::Delete(const std::string& path) {
    std::error_code failure;
    fs::remove_all(path, failure);
    return !failure || Failed("delete", path, failure.message());
}

std::vector<std::string> Files::List(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code failure;
    for (fs::directory_iterator entry(folder, failure), end; !failure && entry != end; entry.increment(failure)) {
        names.push_back(entry->path().filename().string());
    }
    std::sort(names.begin(), names.end());
    return names;
}

}  // namespace Quillory
