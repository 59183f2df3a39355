#include "engine/files/Folders.h"

#include <cstdlib>
#include <filesystem>
#include <pwd.h>
#include <unistd.h>

#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

std::string FolderOfProgram() {
    std::error_code failure;
    return std::filesystem::read_symlink("/proc/self/exe", failure).parent_path().string();
}

std::string FolderOfUser() {
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data && *data == '/') return data;
    const char* home = std::getenv("HOME");
    if (!home || !*home) {
        const passwd* user = ::getpwuid(::getuid());
        home = user ? user->pw_dir : "/tmp";
    }
    return std::string(home) + "/.local/share";
}

struct FolderState {
    std::string applicationData = FolderOfProgram() + "/Data";
    std::string streamingAssets = applicationData + "/StreamingAssets";
    std::string persistentData = FolderOfUser() + "/quillory";
};

std::string WithoutEndingSlash(std::string path) {
    while (path.size() > 1 && path.back() == '/') path.pop_back();
    return path;
}

}  // namespace

const std::string& Folders::ApplicationData() {
    return Runtime::State<FolderState>().applicationData;
}

const std::string& Folders::StreamingAssets() {
    return Runtime::State<FolderState>().streamingAssets;
}

const std::string& Folders::PersistentData() {
    return Runtime::State<FolderState>().persistentData;
}

void Folders::SetApplicationData(const std::string& path) {
    FolderState& state = Runtime::State<FolderState>();
    state.applicationData = WithoutEndingSlash(path);
    state.streamingAssets = state.applicationData + "/StreamingAssets";
}

void Folders::SetPersistentData(const std::string& path) {
    Runtime::State<FolderState>().persistentData = WithoutEndingSlash(path);
}

}  // namespace Quillory
