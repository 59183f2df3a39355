#pragma once

#include <map>
#include <string>
#include <vector>

namespace Quillory {

/// A file in a content folder.
struct Source {
    /// Path relative to the content folder: "Atlas/Icons.hightexture.png".
    std::string path;
    /// Path on the disk.
    std::string file;
    /// Path by which the game loads the asset: "Atlas/Icons".
    std::string relativePath;
    /// The asset's variant, such as "hightexture". Empty for most files.
    std::string variant;
    /// The file extension, including the dot: ".png".
    std::string extension;

    /// Returns the last part of `relativePath`.
    std::string Title() const { return relativePath.substr(relativePath.rfind('/') + 1); }
    /// Returns the name of the asset inside its bundle: "assets/res/atlas/icons.png".
    std::string AssetName() const;
};

/// Returns the files of all content folders, by path. A file in a later folder replaces the file with the same name in
/// an earlier one, even if their extensions differ. Skips hidden files and notes (".md").
std::map<std::string, Source> CollectSources(const std::vector<std::string>& folders);

}  // namespace Quillory
