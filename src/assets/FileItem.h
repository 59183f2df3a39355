#pragma once

#include <string>

namespace Quillory {

struct AssetClass;

/// Where an asset lies.
struct FileItem {
    /// The key: the path below the resource root, without extension.
    std::string relativePath;
    /// The asset's name in its bundle.
    std::string assetsPath;
    std::string bundleName;
    /// The name of a sprite out of an atlas; empty for other assets.
    std::string spriteName;
    const AssetClass* type = nullptr;
};

}  // namespace Quillory
