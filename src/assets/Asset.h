#pragma once

#include "assets/Bundle.h"
#include "assets/FileItem.h"

namespace Quillory {

/// Which stage an asset was loaded in.
enum class AssetSign : int32_t {
    Common = 1,
    /// The asset was loaded in the battle.
    Ingame = 2,
};

/// One cached asset, counted by its users. This plain kind holds nothing; it stands for a loose file.
class Asset {
public:
    using Listener = Completion<AssetObject>::Listener;

    virtual ~Asset() = default;

    int references = 0;
    std::shared_ptr<const FileItem> fileItem;
    /// The class that was asked for; none for whatever the path holds.
    const AssetClass* assetType = nullptr;
    AssetSign sign = AssetSign::Common;
    /// Whether the next pass unloads the asset, whoever uses it.
    bool IsClean = false;
    /// How often its users were forgotten; those from before must not release it.
    int clears = 0;
    /// The loaded asset; none until the load is done, and after a failure.
    std::shared_ptr<AssetObject> asset;

    virtual bool isDone() { return true; }

    void SetAsset(std::shared_ptr<const FileItem> item, const AssetClass* type);
    void Load() { OnLoad(); }
    void Unload();
    /// Looks after the load: true while it goes on; tells the listeners once it is done.
    bool Update();
    void Retain();
    void Release() { --references; }
    /// Forgets all users, and lets the next pass unload the asset.
    void Clear();
    /// Ends a load over frames at once; its listeners hear with the next pass.
    virtual void Finish() {}
    /// Gives an asset that was loaded without a class the one that somebody wants now.
    virtual void ReadAs(const AssetClass&) {}
    /// What its bundle holds of another class under the same name, as a picture is a texture and a sprite.
    virtual std::shared_ptr<AssetObject> OtherForm(const AssetClass&) { return nullptr; }

    void AddCompletedLisenter(const Listener& listener);
    void RemoveCompletedLisenter(const Listener& listener) { mCompleted.Remove(listener); }

    uint64_t FirstRequest() const { return mCompleted.FirstRequest(); }
    /// Whether a pass has anything to do with it.
    bool NeedsPass() const { return mWaits || IsClean || references <= 0; }

protected:
    virtual void OnLoad() {}
    virtual void OnUnload() {}

    /// Whether the asset loads or has listeners.
    bool mWaits = false;

private:
    Completion<AssetObject> mCompleted;
};

/// An asset out of a bundle, loaded at once.
class BundleAsset : public Asset {
public:
    void ReadAs(const AssetClass& type) override;
    /// Binds a material, or those that a template names, to the shader of its name anew; a shader becomes the one of
    /// its name.
    void RefreshMaterialInEditor();
    std::shared_ptr<AssetObject> OtherForm(const AssetClass& type) override;

protected:
    void OnLoad() override;
    void OnUnload() override;

    std::shared_ptr<Bundle> request;

private:
    /// The asset that those hold who wanted no class, or came before a refresh.
    std::shared_ptr<AssetObject> mFirst;
};

/// An asset out of a bundle, loaded over frames.
class BundleAssetAsync final : public BundleAsset {
public:
    /// Takes the load one step further.
    bool isDone() override;
    void Finish() override;
    void ReadAs(const AssetClass& type) override;

protected:
    void OnLoad() override;
    void OnUnload() override;

private:
    enum class LoadState { Bundle, Asset, Finished };

    bool BundleFailed() const;
    void End(std::shared_ptr<AssetObject> loaded);

    LoadState loadState = LoadState::Bundle;
    /// The class that somebody asked for after a load without one had begun.
    const AssetClass* mWanted = nullptr;
    std::shared_ptr<AssetBundleRequest> assetBundleRequest;
};

}  // namespace Quillory
