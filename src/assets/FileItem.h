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
    /// For sprites out of an atlas.
    std::string spriteName;
    const AssetClass* type = nullptr;
};

}  // namespace Quillory
