/*
 * Loads a text resource inside `Init`, whatever the mode, and finishes with it as a `TextAsset`.
 * The loader's key is the path with a suffix, which `Init` removes again to find the resource.
 */
#include "assets/loaders/AssetFileLoader.h"

#include "assets/bundle/AssetBundle.h"
#include "assets/bundle/BundleWriter.h"
#include "assets/bundle/TextAsset.h"
#include "engine/base/Debug.h"
#include "engine/content/Resources.h"

namespace Quillory {

namespace {

/// Loads a text from the program's resources, and wraps it in a temporary bundle to get an asset.
std::shared_ptr<AssetObject> LoadResource(const std::string& path) {
    const auto text = Resources::Text(path);
    if (!text) return nullptr;
    BundleWriter writer;
    writer.Add(path, std::string(TextAsset::kAssetKind), *text);
    return AssetBundle::LoadFromMemory(writer.Write(), path)->LoadAsset(path, &kAssetClass<TextAsset>);
}

}  // namespace

std::shared_ptr<AssetFileLoader> AssetFileLoader::Load(const std::string& path,
                                                       const AssetFileBridgeDelegate& assetFileLoadedCallback,
                                                       LoaderMode loaderMode) {
    return Generate<AssetFileLoader>(path + ".byte", Typed(assetFileLoadedCallback), false, loaderMode);
}

void AssetFileLoader::Init(const std::string& url, LoaderMode mode) {
    AbstractResourceLoader::Init(url, mode);
    // Cuts at the last dot only, so dots in the path itself survive: "a.b" becomes the key
    // "a.b.byte" and then "a.b" again.
    const std::string path = url.substr(0, url.rfind('.'));
    auto loaded = LoadResource(path);
    if (loaded) loaded->SetName(Format("{0} (TextAsset)~{1}", loaded->Name(), url));
    else Debug::LogError("Asset is NULL (from Resources Folder): {0}", path);
    // A missing resource also ends here, with null, so the load completes either way.
    OnFinish(loaded);
}

}  // namespace Quillory
