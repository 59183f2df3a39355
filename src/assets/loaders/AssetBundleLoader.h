#pragma once

#include "assets/loaders/AssetBundleParser.h"
#include "assets/loaders/HotBytesLoader.h"
#include "assets/pools/PoolItem.h"

namespace Quillory {

using AssetBundleLoaderDelegate = Delegate<void(bool isOk, AssetBundle* ab)>;

/// Loads a bundle and its dependencies by relative path. Prefers the bundle's copy in the persistent data folder. The
/// game itself doesn't use this class, but `Bundles`.
class AssetBundleLoader final : public AbstractResourceLoader {
public:
    static std::shared_ptr<AssetBundleLoader> Load(const std::string& url,
                                                   const AssetBundleLoaderDelegate& callback = {},
                                                   LoaderMode loaderMode = LoaderMode::Async);
    /// Reads the dependencies of all bundles. After the first call, does nothing unless `isForce` is true.
    static void PreLoadManifest(bool isForce = false);

    AssetBundle* bundle() const { return static_cast<AssetBundle*>(result().get()); }
    /// Adds an object that was created from this bundle. The loader destroys the object when it is disposed.
    void PushLoadedAsset(PoolItem asset) { _loadedAssets.push_back(std::move(asset)); }

protected:
    void Init(const std::string& url, LoaderMode mode) override;
    void DoDispose() override;

private:
    /// Loads the dependencies, then the bundle itself. `self` keeps the loader alive while the coroutine runs.
    Routine Run(std::shared_ptr<AssetBundleLoader> self, LoaderMode mode);
    void LoadDependencies(LoaderMode mode);

    std::vector<PoolItem> _loadedAssets;
    std::shared_ptr<AssetBundleParser> _bundleParser;
    /// Loaders of the bundles that this one depends on. Released together with this loader.
    std::vector<std::shared_ptr<AssetBundleLoader>> _depLoaders;
};

}  // namespace Quillory
