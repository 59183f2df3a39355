#pragma once

#include "assets/Bundle.h"
#include "assets/FileItem.h"

namespace Quillory {

/// The stage in which an asset was loaded.
enum class AssetSign : int32_t {
    Common = 1,
    /// Loaded in the battle stage.
    Ingame = 2,
};

/// A cached, reference-counted asset. The game uses the derived class `BundleAsset`. This base class loads nothing, and
/// is only used if `AppParams::loadFromBundles` is false.
class Asset {
public:
    using Listener = CompletionListeners<AssetObject>::Listener;

    virtual ~Asset() = default;

    int references = 0;
    std::shared_ptr<const FileItem> fileItem;
    /// The requested class. Null if any class was accepted.
    const AssetClass* assetType = nullptr;
    AssetSign sign = AssetSign::Common;
    /// Whether the asset has been unloaded, or the next `Assets::Update` will unload it, even if it is in use (see
    /// `Clear`).
    bool IsClean = false;
    /// Number of calls of `Clear`. Code that loaded the asset before the last of these calls no longer counts as a
    /// user, and must not call `Release`.
    int clearCount = 0;
    /// The loaded asset. Null until it has been loaded, or if loading failed.
    std::shared_ptr<AssetObject> asset;

    virtual bool isDone() { return true; }

    void SetAsset(std::shared_ptr<const FileItem> item, const AssetClass* type);
    void Load() { OnLoad(); }
    void Unload();
    /// Calls the listeners once the load is done. Returns whether the load is still in progress.
    bool Update();
    void Retain();
    void Release() { --references; }
    /// Resets the reference count, so that the next `Assets::Update` unloads the asset.
    void Clear();
    /// Completes an asynchronous load immediately. Its listeners are still called later, by `Update`.
    virtual void Finish() {}
    /// Sets the class of an asset that was requested without a class. Reloads the asset as that class if necessary.
    virtual void SetClass(const AssetClass&) {}
    /// Loads another asset with the same name but the given class. An image, for example, is stored both as a texture
    /// and as a sprite.
    virtual std::shared_ptr<AssetObject> LoadAs(const AssetClass&) { return nullptr; }

    void AddCompletedLisenter(const Listener& listener);
    void RemoveCompletedLisenter(const Listener& listener) { mListeners.Remove(listener); }

    uint64_t FirstRequest() const { return mListeners.FirstRequest(); }
    /// Whether `Assets::Update` has to process this asset.
    bool NeedsUpdate() const { return mNeedsUpdate || IsClean || references <= 0; }

protected:
    virtual void OnLoad() {}
    virtual void OnUnload() {}

    /// Whether the asset is loading or has listeners to call.
    bool mNeedsUpdate = false;

private:
    CompletionListeners<AssetObject> mListeners;
};

/// An asset from a bundle, loaded synchronously.
class BundleAsset : public Asset {
public:
    void SetClass(const AssetClass& type) override;
    /// Makes a material, a template or a shader use the newest version of its shaders, which are found by their names.
    /// Meant for editors in which shaders can change; the game itself never calls this.
    void RefreshMaterialInEditor();
    std::shared_ptr<AssetObject> LoadAs(const AssetClass& type) override;

protected:
    void OnLoad() override;
    void OnUnload() override;

    std::shared_ptr<Bundle> request;

private:
    /// Changes `asset`. Callers may still have a pointer to the old object, so keeps it alive until the next change, or
    /// until the asset is unloaded.
    void Replace(std::shared_ptr<AssetObject> newAsset);

    std::shared_ptr<AssetObject> mReplacedAsset;
};

/// An asset from a bundle, loaded asynchronously.
class BundleAssetAsync final : public BundleAsset {
public:
    /// Advances the load by one step, and returns whether it is done.
    bool isDone() override;
    void Finish() override;
    void SetClass(const AssetClass& type) override;

protected:
    void OnLoad() override;
    void OnUnload() override;

private:
    enum class LoadState { Bundle, Asset, Finished };

    bool BundleFailed() const;
    void End(std::shared_ptr<AssetObject> loaded);

    LoadState loadState = LoadState::Bundle;
    /// If `SetClass` is called while the asset is loading, stores the class until the load is done.
    const AssetClass* mRequestedClass = nullptr;
    std::shared_ptr<AssetBundleRequest> assetBundleRequest;
};

}  // namespace Quillory
