#pragma once

#include "assets/CompletionListeners.h"
#include "assets/bundle/LoadRequest.h"

namespace Quillory {

class AssetPackRequest;

/// A loaded, reference-counted bundle. `Bundles` creates, finds and unloads these objects.
class Bundle {
public:
    using Listener = CompletionListeners<AssetBundle>::Listener;

    virtual ~Bundle() = default;

    int references = 0;
    /// Error message if loading failed, otherwise empty. A failed bundle stays registered, but has no assets.
    std::string error;
    std::vector<std::shared_ptr<Bundle>> dependencies;
    std::string path;
    /// Name by which `Bundles` finds the bundle, including the variant.
    std::string name;
    /// Value of `Time::RealtimeSinceStartup` when `Bundles::Update` first found the bundle unused. Empty if the bundle
    /// is in use.
    std::optional<double> releaseTime;
    /// The asset pack that contains the bundle, if it is delivered by the store. `path` is then the bundle's name in
    /// the pack.
    std::shared_ptr<AssetPackRequest> playAssetPack;

    virtual bool isDone() { return true; }
    /// The opened bundle file. Null if it couldn't be opened.
    virtual AssetBundle* assetBundle() { return mAssetBundle.get(); }

    /// Loads the bundle. `crc` is the expected checksum of its file; 0 skips the check.
    void Load(uint32_t crc) { OnLoad(crc); }
    void Unload();
    void Retain();
    void Release();
    /// Calls the listeners once the load is done. Returns whether the load is still in progress.
    bool Update();

    void AddCompletedLisenter(const Listener& listener);
    void RemoveCompletedLisenter(const Listener& listener) { mListeners.Remove(listener); }

    std::shared_ptr<AssetObject> LoadAsset(const std::string& assetName, const AssetClass* type);
    template <class T>
    T* LoadAsset(const std::string& assetName) {
        const auto asset = LoadAsset(assetName, &kAssetClass<T>);
        return asset ? asset->template As<T>() : nullptr;
    }
    /// Starts loading an asset asynchronously. Returns null if the bundle itself failed to load.
    std::shared_ptr<AssetBundleRequest> LoadAssetAsync(const std::string& assetName, const AssetClass* type);

    /// For each material in the bundle, looks up the shader again by name.
    static void RefreshBundleMaterialInEditor(AssetBundle* obj);

    uint64_t FirstRequest() const { return mListeners.FirstRequest(); }
    /// Whether `Bundles::Update` has to process this bundle.
    bool NeedsUpdate() const { return mNeedsUpdate || references <= 0; }

    /// Resets an unloaded `Bundle`, so that the object can be reused for another bundle.
    void SetPath(std::string url);

protected:
    friend class BundleAsync;

    virtual void OnLoad(uint32_t crc);
    virtual void OnUnload();
    /// Whether the bundle's own file is open, regardless of its dependencies.
    virtual bool IsOpened() const { return true; }

    /// Returns the path of the file to open. For a bundle in an asset pack, this is a file inside the pack.
    std::string FilePath() const;

    std::shared_ptr<AssetBundle> mAssetBundle;
    /// Whether the bundle is loading or has listeners to call.
    bool mNeedsUpdate = false;

private:
    CompletionListeners<AssetBundle> mListeners;
};

/// A bundle whose file is opened in a later frame. The load is done once all dependencies are open too.
class BundleAsync : public Bundle {
public:
    bool isDone() override;
    AssetBundle* assetBundle() override;

protected:
    void OnLoad(uint32_t crc) override;
    void OnUnload() override;
    bool IsOpened() const override;

    std::shared_ptr<AssetBundleCreateRequest> mRequest;
};

/// A bundle at a "file://" URL. The file is opened directly and not cached, so `version` has no effect.
class BundleWWW final : public BundleAsync {
public:
    std::string version;

protected:
    void OnLoad(uint32_t crc) override;
};

}  // namespace Quillory
