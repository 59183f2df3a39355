#pragma once

#include <optional>
#include <string>
#include <vector>

/// Path helpers for the game and its scripts.
namespace Quillory::Util {

/// Converts the dotted name of a script or text file to its path: "Logic.Main.lua" becomes "Res/Logic/Main.lua" in the
/// application's data folder. If `relative` is true, only appends ".txt" to the name.
std::string GetFilePath(const std::string& name, bool relative);
std::string AppContentPath();
std::string StreamingAssetsPath(const std::string& file);

// The following three functions look for the first "Resources/", "Assets/" or "Res/" in the path, and throw `Error` if
// there is none.

/// Returns the path below "Resources/", up to the first dot.
std::string GetResourcePath(const std::string& path);
/// Returns the part of the path that starts with "Assets/".
std::string GetAssetPath(const std::string& path);
/// Returns the path below "Res/", without its extension. Throws `Error` if it has no extension.
std::string GetResReactivePath(const std::string& path);

std::string GetFileNameWithoutExtension(const std::string& file);
std::string PathSeparator(const std::string& path);
/// Creates the folders of `path` below `root`. Skips names that contain a dot, which are assumed to be files.
void CreateRoutine(const std::string& path, const std::string& root);
/// Returns the path of the folder that `CreateRoutine` creates: `root`, followed by all names in `path` without a dot.
std::string FolderOfRoutine(const std::string& path, const std::string& root);
/// Always returns nullopt: only authoring tools know the files behind the assets.
inline std::optional<std::vector<std::string>> GetAllFiles(const std::string&) {
    return std::nullopt;
}

}  // namespace Quillory::Util
