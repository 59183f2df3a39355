#pragma once

#include <map>
#include <string>
#include <vector>

namespace Quillory {

/// One file of the content.
struct Source {
    /// Below the content folder: "Atlas/Icons.hightexture.png".
    std::string path;
    /// Where it lies.
    std::string file;
    /// The path under which the game asks for it: "Atlas/Icons".
    std::string relativePath;
    /// "hightexture", or empty.
    std::string variant;
    /// ".png"
    std::string extension;

    /// The last piece of the relative path.
    std::string Title() const { return relativePath.substr(relativePath.rfind('/') + 1); }
    /// What the build calls it inside its bundle: "assets/res/atlas/icons.png".
    std::string AssetName() const;
};

/// The files of several content folders by their paths; a later folder's file stands in for an earlier one's, also for
/// one of another kind under the same name. Hidden files and notes (".md") are no content.
std::map<std::string, Source> CollectSources(const std::vector<std::string>& folders);

}  // namespace Quillory
