#pragma once

#include <optional>
#include <string>
#include <vector>

/// Builds and cuts the paths of the game and its scripts.
namespace Quillory::Util {

/// Where a script or text lies by its dotted name: "Logic.Main.lua" is "Res/Logic/Main.lua" in the application's data.
std::string GetFilePath(const std::string& name, bool relative);
std::string AppContentPath();
std::string StreamingAssetsPath(const std::string& file);

// These cut off everything up to the first folder of that name, and throw `Error` when there is none.

/// The path below "Resources/", without extension.
std::string GetResourcePath(const std::string& path);
/// The path from "Assets/" on.
std::string GetAssetPath(const std::string& path);
/// The path below "Res/", without extension; it must have one.
std::string GetResReactivePath(const std::string& path);

std::string GetFileNameWithoutExtension(const std::string& file);
std::string PathSeparator(const std::string& path);
/// Makes the folders of a relative path below the root. Pieces with a "." count as files.
void CreateRoutine(const std::string& path, const std::string& root);
/// The deepest of the folders that `CreateRoutine` makes.
std::string FolderOfRoutine(const std::string& path, const std::string& root);
/// The files of a folder: none, since only tools that author content know the files behind the assets.
inline std::optional<std::vector<std::string>> GetAllFiles(const std::string&) {
    return std::nullopt;
}

}  // namespace Quillory::Util
