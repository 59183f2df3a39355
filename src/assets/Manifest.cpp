#include "assets/Manifest.h"

#include "assets/Assets.h"
#include "assets/Bundles.h"
#include "assets/SystemFileUtils.h"
#include "core/managers/AppParams.h"
#include "core/profiling/ProfilerFactory.h"
#include "core/strings/StringFunctions.h"
#include "engine/render/materials/Sprite.h"

namespace Quillory {

void Manifest::Init() {
    ms_kAssetPathMap.clear();
    InitializeBundle();
    InitAltlasConfig();
}

std::shared_ptr<const FileItem> Manifest::GetFileItem(std::string_view relativePath) const {
    const auto found = ms_kAssetPathMap.find(relativePath);
    return found == ms_kAssetPathMap.end() ? nullptr : found->second;
}

void Manifest::InitializeBundle() {
    if (!AppParams::loadFromBundles) return InsertResFileItem(AppParams::ResBasePath);
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Init.BundleManifest");
    const auto bundle = Bundles::Load("manifest.vessand");
    if (!bundle) return;
    if (const auto* file = bundle->LoadAsset<RuntimeManifestFile>("Manifest.asset")) LoadRuntimeAsset(*file);
    Bundles::Release(bundle);
}

void Manifest::InitAltlasConfig() {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Init.LoadAtlasConfig");
    constexpr const char* kPath = "Atlas/runtime_atlas_config_test";
    const auto* map = Assets::Load<RuntimeAtlasConfigMap>(kPath);
    if (map) LoadRuntimeAtlasConfig(*map);
    else Debug::LogError("No sprites: {0} is missing", kPath);
    Assets::Release(kPath);
}

void Manifest::Insert(FileItem item) {
    std::string path = item.relativePath;
    ms_kAssetPathMap[std::move(path)] = std::make_shared<const FileItem>(std::move(item));
}

void Manifest::LoadRuntimeAsset(const RuntimeManifestFile& file) {
    for (const RuntimeAssetInfo& bundle : file.bundleAssetPathList) {
        const size_t count = std::min(bundle.assetPathArray.size(), bundle.assetRelativePathArray.size());
        for (size_t i = 0; i < count; ++i) {
            Insert({.relativePath = bundle.assetRelativePathArray[i],
                    .assetsPath = bundle.assetPathArray[i],
                    .bundleName = bundle.bundlePath});
        }
    }
}

void Manifest::LoadRuntimeAtlasConfig(const RuntimeAtlasConfigMap& map) {
    for (const RuntimeAtlasConfig& atlas : map.runtimeAtlasSpriteInfos) {
        const auto picture = GetFileItem(atlas.atlas_path);
        if (!picture) continue;
        for (const RuntimeSpriteInfo& sprite : atlas.spriteInfos) {
            // A sprite is stored in the same bundle as the picture of its atlas, under its own name.
            Insert({.relativePath = sprite.path,
                    .assetsPath = sprite.name,
                    .bundleName = picture->bundleName,
                    .spriteName = sprite.name,
                    .type = &kAssetClass<Sprite>});
        }
    }
}

void Manifest::InsertResFileItem(const std::string& rootPath) {
    std::vector<std::string> files;
    SystemFileUtils::GetFiles(&files, rootPath);
    for (const std::string& path : files) {
        const bool isToolFile = path.ends_with(".meta") || path.ends_with(".svn") || path.ends_with(".tpsheet") ||
                                path.ends_with(".luaprj");
        const bool isFont = path.find("Font/") != path.npos;
        if (isToolFile || isFont) continue;

        // The game loads an asset by its path below the root, without the extension and the mark "(Template)". For
        // example, "Data/Prices" stands for the file "Assets/Res/Data/Prices(Template).txt".
        const std::string unmarkedPath = ReplaceAll(path, "(Template)", "");
        Insert({.relativePath = SystemFileUtils::GetReletivePath(rootPath, unmarkedPath), .assetsPath = path});
    }
}

}  // namespace Quillory
