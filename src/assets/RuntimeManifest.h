#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

struct RuntimeAssetInfo {
    std::string bundlePath;
    /// Names of the assets inside the bundle.
    std::vector<std::string> assetPathArray;
    /// Paths by which the game loads the assets, in the same order as `assetPathArray`.
    std::vector<std::string> assetRelativePathArray;

    FIELDS(RuntimeAssetInfo, bundlePath, assetPathArray, assetRelativePathArray)
};

/// Content of "Manifest.asset": the assets of each bundle.
struct RuntimeManifestFile {
    std::vector<RuntimeAssetInfo> bundleAssetPathList;
    int totalAssetCount = 0;

    FIELDS(RuntimeManifestFile, bundleAssetPathList, totalAssetCount)
};

struct RuntimeSpriteInfo {
    std::string name;
    std::string path;

    FIELDS(RuntimeSpriteInfo, name, path)
};

struct RuntimeAtlasConfig {
    std::string name;
    /// Path of the texture that contains all sprites of the atlas.
    std::string atlas_path;
    std::vector<RuntimeSpriteInfo> spriteInfos;

    FIELDS(RuntimeAtlasConfig, name, atlas_path, spriteInfos)
};

/// Content of "Atlas/runtime_atlas_config_test": the sprites of all atlases.
struct RuntimeAtlasConfigMap {
    std::vector<RuntimeAtlasConfig> runtimeAtlasSpriteInfos;

    FIELDS(RuntimeAtlasConfigMap, runtimeAtlasSpriteInfos)
};

/// The paths of all shaders.
struct RuntimeShaderPathList {
    std::vector<std::string> paths;

    FIELDS(RuntimeShaderPathList, paths)
};

}  // namespace Quillory
