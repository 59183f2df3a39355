#pragma once

#include <string>

namespace Quillory {

struct AssetClass;

/// Says where an asset is stored, and by which path the game loads it.
struct FileItem {
    /// Path by which the game loads the asset: relative to the resource root, without extension.
    std::string relativePath;
    /// Name of the asset in its bundle, or the path of its file if the game runs without bundles.
    std::string assetsPath;
    std::string bundleName;
    /// Name of a sprite in an atlas; empty for other assets.
    std::string spriteName;
    const AssetClass* type = nullptr;
};

}  // namespace Quillory
