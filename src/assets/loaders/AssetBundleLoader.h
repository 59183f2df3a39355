#pragma once

#include "assets/loaders/AssetBundleParser.h"
#include "assets/loaders/HotBytesLoader.h"
#include "assets/pools/PoolObject.h"

namespace Quillory {

using AssetBundleLoaderDelegate = Delegate<void(bool isOk, AssetBundle* ab)>;

/// Loads a bundle by its relative name, with all that it needs; a copy in the persistent data folder wins.
class AssetBundleLoader final : public AbstractResourceLoader {
public:
    static std::shared_ptr<AssetBundleLoader> Load(const std::string& url,
                                                   const AssetBundleLoaderDelegate& callback = {},
                                                   LoaderMode loaderMode = LoaderMode::Async);
    /// Reads which bundle needs which; once, unless forced.
    static void PreLoadManifest(bool isForce = false);

    AssetBundle* bundle() const { return static_cast<AssetBundle*>(result().get()); }
    /// Adds something that was made from this bundle and goes with it.
    void PushLoadedAsset(PoolObject asset) { _loadedAssets.push_back(std::move(asset)); }

protected:
    void Init(const std::string& url, LoaderMode mode) override;
    void DoDispose() override;

private:
    /// The argument keeps the loader alive.
    Routine Run(std::shared_ptr<AssetBundleLoader> self, LoaderMode mode);

    std::vector<PoolObject> _loadedAssets;
    std::shared_ptr<AssetBundleParser> _bundleParser;
    std::vector<std::shared_ptr<AssetBundleLoader>> _depLoaders;
};

}  // namespace Quillory
