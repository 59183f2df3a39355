#include "core/lua/ScriptPaths.h"

#include <filesystem>

#include "engine/base/Error.h"
#include "engine/base/Runtime.h"
#include "engine/files/Folders.h"

namespace Quillory {

namespace {

struct ReservedFolders {
    std::vector<std::string> names;
};

/// Returns the absolute path with ".." and links resolved, without a "/" at its end; empty for an invalid path.
std::string ResolvedPath(std::string_view path) {
    constexpr size_t kMaxLength = 4096;
    if (path.empty() || path.size() > kMaxLength || path.find('\0') != path.npos) return {};
    std::error_code failure;
    // Resolve ".." first: after a folder that doesn't exist, `weakly_canonical` no longer follows links.
    const auto plain = std::filesystem::absolute(path, failure).lexically_normal();
    std::string resolved = std::filesystem::weakly_canonical(plain, failure);
    if (resolved.ends_with('/')) resolved.pop_back();
    return failure ? std::string() : resolved;
}

/// Returns whether a resolved path is inside a folder. False for the folder itself.
bool IsInside(const std::string& resolved, const std::string& folder) {
    const std::string root = ResolvedPath(folder);
    return !root.empty() && resolved.starts_with(root + "/");
}

}  // namespace

std::string ScriptPaths::CheckRead(std::string_view path) {
    const std::string resolved = ResolvedPath(path);
    for (const std::string& folder : {Folders::PersistentData(), Folders::ApplicationData()}) {
        if (IsInside(resolved, folder)) return resolved;
    }
    throw Error("scripts may not read " + std::string(path));
}

std::string ScriptPaths::CheckWrite(std::string_view path) {
    const std::string resolved = ResolvedPath(path);
    bool allowed = IsInside(resolved, Folders::PersistentData());
    for (const std::string& name : Runtime::State<ReservedFolders>().names) {
        // With a "/" at its end, the path of the reserved folder itself also counts as inside the folder.
        if (IsInside(resolved + "/", Folders::PersistentData() + "/" + name)) allowed = false;
    }
    if (!allowed) throw Error("scripts may not write " + std::string(path));
    return resolved;
}

void ScriptPaths::Reserve(const std::string& name) {
    Runtime::State<ReservedFolders>().names.push_back(name);
}

std::string ScriptPaths::CheckCreateFolder(std::string_view path) {
    const std::string resolved = ResolvedPath(path);
    const bool isDataFolder = !resolved.empty() && resolved == ResolvedPath(Folders::PersistentData());
    return isDataFolder ? resolved : CheckWrite(path);
}

}  // namespace Quillory
