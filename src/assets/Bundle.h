#pragma once

#include "assets/Completion.h"
#include "assets/bundle/LoadRequest.h"

namespace Quillory {

class AssetPackRequest;

/// One loaded bundle, counted by its users. `Bundles` makes, finds and unloads it.
class Bundle {
public:
    using Listener = Completion<AssetBundle>::Listener;

    virtual ~Bundle() = default;

    int references = 0;
    /// Why the bundle failed; empty while it is fine. A failed one stays, and gives no assets.
    std::string error;
    std::vector<std::shared_ptr<Bundle>> dependencies;
    std::string path;
    /// The name that `Bundles` holds it under, with its variant.
    std::string name;
    /// Real seconds since the start at which the count was first seen at zero.
    std::optional<double> releaseTime;
    /// The pack that delivers the bundle; `path` is then its name there.
    std::shared_ptr<AssetPackRequest> playAssetPack;

    virtual bool isDone() { return true; }
    /// The opened bundle file; none after a failure.
    virtual AssetBundle* assetBundle() { return mAssetBundle.get(); }

    /// Loads the bundle. `crc` is the check value of its file, 0 for none.
    void Load(uint32_t crc) { OnLoad(crc); }
    void Unload();
    void Retain();
    void Release();
    /// Looks after the load: true while it goes on; tells the listeners once it is done.
    bool Update();

    void AddCompletedLisenter(const Listener& listener);
    void RemoveCompletedLisenter(const Listener& listener) { mCompleted.Remove(listener); }

    std::shared_ptr<AssetObject> LoadAsset(const std::string& assetName, const AssetClass* type);
    template <class T>
    T* LoadAsset(const std::string& assetName) {
        const auto asset = LoadAsset(assetName, &kAssetClass<T>);
        return asset ? asset->template As<T>() : nullptr;
    }
    /// Starts to load an asset over frames; none when the bundle failed.
    std::shared_ptr<AssetBundleRequest> LoadAssetAsync(const std::string& assetName, const AssetClass* type);

    /// Lets each material of the bundle look for the shader of its name anew.
    static void RefreshBundleMaterialInEditor(AssetBundle* obj);

    uint64_t FirstRequest() const { return mCompleted.FirstRequest(); }
    /// Whether a pass has anything to do with it.
    bool NeedsPass() const { return mWaits || references <= 0; }

    /// Makes an unloaded record as good as new.
    void SetPath(std::string url);

protected:
    friend class BundleAsync;

    virtual void OnLoad(uint32_t crc);
    virtual void OnUnload();
    /// Whether the bundle itself is open, whatever its dependencies are.
    virtual bool IsOpened() const { return true; }

    /// The file to open: that of a pack, or the path itself.
    std::string FilePath() const;

    std::shared_ptr<AssetBundle> mAssetBundle;
    /// Whether the bundle loads or has listeners.
    bool mWaits = false;

private:
    Completion<AssetBundle> mCompleted;
};

/// A bundle that is opened by a later frame, and done when its dependencies are.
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

/// A bundle at a "file://" address. It is opened in place, so that its version serves no cache.
class BundleWWW final : public BundleAsync {
public:
    std::string version;

protected:
    void OnLoad(uint32_t crc) override;
};

}  // namespace Quillory
