/*
 * Turns a bundle path into a parsed bundle, in a coroutine that waits first for the bundle's
 * dependencies, then for its bytes and last for the parser. The dependencies are looked up in a
 * manifest kept in shared state, which has to be read before a load starts. Each dependency goes
 * through the same loader, so its own dependencies follow in the same way. Disposal gives up the
 * parser, the dependencies and the objects made from the bundle.
 */
#include "assets/loaders/AssetBundleLoader.h"

#include "assets/AssetBundleManifest.h"
#include "assets/loaders/ResourceModule.h"
#include "core/strings/StringFunctions.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

// The manifest is an asset of `mainAssetBundle`, and the raw pointer owns nothing, so the bundle
// is kept beside it.
struct MainManifest {
    bool hasPreload = false;
    std::shared_ptr<AssetBundle> mainAssetBundle;
    const AssetBundleManifest* assetBundleManifest = nullptr;
};

}  // namespace

std::shared_ptr<AssetBundleLoader> AssetBundleLoader::Load(const std::string& url,
                                                           const AssetBundleLoaderDelegate& callback,
                                                           LoaderMode loaderMode) {
    return Generate<AssetBundleLoader>(LowerCase(url), Typed(callback), false, loaderMode);
}

void AssetBundleLoader::PreLoadManifest(bool isForce) {
    MainManifest& main = Runtime::State<MainManifest>();
    // The flag is set before the outcome is known, so a failed read isn't repeated either, unless
    // it is forced.
    if (std::exchange(main.hasPreload, true) && !isForce) return;
    // The manifest's bundle is named after the platform inside the platform's folder, as in
    // "Bundles/Windows/Windows".
    const std::string path = ResourceModule::GetPaths().bundlesPathRelative + ResourceModule::GetBuildPlatformName();
    const auto loader = HotBytesLoader::Load(path, LoaderMode::Sync);
    main.mainAssetBundle = loader->Bytes ? AssetBundle::LoadFromMemory(*loader->Bytes, path) : nullptr;
    main.assetBundleManifest =
        main.mainAssetBundle ? main.mainAssetBundle->LoadAsset<AssetBundleManifest>("AssetBundleManifest") : nullptr;
    loader->Release();
}

void AssetBundleLoader::Init(const std::string& url, LoaderMode mode) {
    PreLoadManifest();
    AbstractResourceLoader::Init(url, mode);
    auto self = std::static_pointer_cast<AssetBundleLoader>(shared_from_this());
    ResourceModule::sharedInstance().StartCoroutine(Run(std::move(self), mode));
}

Routine AssetBundleLoader::Run([[maybe_unused]] std::shared_ptr<AssetBundleLoader> self, LoaderMode mode) {
    LoadDependencies(mode);
    // All dependencies have been started by now, so waiting for them in turn takes only as long as
    // the slowest. A failed one counts as completed and doesn't stop this bundle.
    for (size_t i = 0; i < _depLoaders.size(); ++i) {
        while (!_depLoaders[i]->isCompleted()) co_await NextFrame{};
    }

    // The bytes are the first half of the progress, and parsing them the second.
    const auto bytesLoader = HotBytesLoader::Load(ResourceModule::GetPaths().bundlesPathRelative + url(), mode);
    while (!bytesLoader->isCompleted()) co_await NextFrame{};
    // This shared pointer keeps the content alive after the bytes loader is released.
    const auto bytes = bytesLoader->isSuccess() ? bytesLoader->Bytes : nullptr;
    bytesLoader->Release();
    if (!bytes) {
        Debug::LogError("[AssetBundleLoader]Error Load Bytes AssetBundle: {0}", url());
        OnFinish(nullptr);
        co_return;
    }

    mProgress = 0.5f;
    // In the parser's `Sync` mode, it has finished when this returns, and the loop below is
    // skipped.
    _bundleParser = AssetBundleParser::Start(url(), *bytes);
    while (!_bundleParser->isFinished) {
        // All users have released the loader in the meantime, so nobody needs the bundle.
        if (isReadyDisposed()) {
            OnFinish(nullptr);
            co_return;
        }
        mProgress = 0.5f + 0.5f * _bundleParser->progress();
        co_await NextFrame{};
    }
    if (!_bundleParser->bundle) Debug::LogError("WWW.assetBundle is NULL: {0}", url());
    OnFinish(_bundleParser->bundle);
}

void AssetBundleLoader::LoadDependencies(LoaderMode mode) {
    const auto* manifest = Runtime::State<MainManifest>().assetBundleManifest;
    if (!manifest) return;
    for (const std::string& needed : manifest->GetAllDependencies(url())) {
        _depLoaders.push_back(Load(needed, {}, mode));
    }
}

void AssetBundleLoader::DoDispose() {
    // `std::exchange` empties each member before its content is released, so a repeated call finds
    // nothing left to give up.
    if (_bundleParser) std::exchange(_bundleParser, nullptr)->Dispose(false);
    for (const auto& loader : std::exchange(_depLoaders, {})) loader->Release();
    for (const PoolItem& asset : std::exchange(_loadedAssets, {})) {
        if (asset.Object()) asset.Object()->DestroyImmediate();
    }
}

}  // namespace Quillory
