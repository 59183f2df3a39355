#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

struct RuntimeAssetInfo {
    std::string bundlePath;
    /// The names of the assets in the bundle and, side by side, the paths under which the game asks for them.
    std::vector<std::string> assetPathArray;
    std::vector<std::string> assetRelativePathArray;

    FIELDS(RuntimeAssetInfo, bundlePath, assetPathArray, assetRelativePathArray)
};

/// "Manifest.asset": which bundle holds which asset.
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
    /// The path of the picture that holds all sprites of the atlas.
    std::string atlas_path;
    std::vector<RuntimeSpriteInfo> spriteInfos;

    FIELDS(RuntimeAtlasConfig, name, atlas_path, spriteInfos)
};

/// "Atlas/runtime_atlas_config_test": the sprites of all atlases.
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
