#include "assets/Asset.h"

#include "assets/Bundles.h"

namespace Quillory {

void Asset::SetAsset(std::shared_ptr<const FileItem> item, const AssetClass* type) {
    fileItem = std::move(item);
    assetType = type;
    references = 0;
    IsClean = false;
}

void Asset::Unload() {
    asset = nullptr;
    IsClean = true;
    OnUnload();
    mListeners.Clear();
    mNeedsUpdate = false;
    fileItem = nullptr;
}

bool Asset::Update() {
    if (!mNeedsUpdate) return false;
    if (!isDone()) return true;
    mNeedsUpdate = false;
    mListeners.Call(asset.get());
    return false;
}

void Asset::Retain() {
    if (IsClean) return;
    // If an asynchronous load has just finished, call its listeners first.
    Update();
    ++references;
}

void Asset::Clear() {
    IsClean = true;
    ++clearCount;
    references = 0;
}

void Asset::AddCompletedLisenter(const Listener& listener) {
    mListeners.Add(listener);
    mNeedsUpdate = true;
}

void BundleAsset::OnLoad() {
    request = Bundles::Load(fileItem->bundleName);
    if (request) asset = request->LoadAsset(fileItem->assetsPath, assetType);
}

void BundleAsset::SetClass(const AssetClass& type) {
    if (!asset) return;
    if (&asset->Class() != &type) {
        auto reloaded = request->LoadAsset(fileItem->assetsPath, &type);
        if (!reloaded) return;
        Replace(std::move(reloaded));
    }
    assetType = &type;
}

void BundleAsset::Replace(std::shared_ptr<AssetObject> newAsset) {
    std::shared_ptr<AssetObject> oldAsset = std::move(asset);
    asset = std::move(newAsset);
    mReplacedAsset = std::move(oldAsset);
}

std::shared_ptr<AssetObject> BundleAsset::LoadAs(const AssetClass& type) {
    return request ? request->LoadAsset(fileItem->assetsPath, &type) : nullptr;
}

void BundleAsset::OnUnload() {
    mReplacedAsset = nullptr;
    if (request) std::exchange(request, nullptr)->Release();
}

void BundleAssetAsync::OnLoad() {
    mNeedsUpdate = true;
    request = Bundles::LoadAsync(fileItem->bundleName);
}

void BundleAssetAsync::OnUnload() {
    assetBundleRequest = nullptr;
    loadState = LoadState::Bundle;
    mRequestedClass = nullptr;
    BundleAsset::OnUnload();
}

void BundleAssetAsync::Finish() {
    if (loadState != LoadState::Finished) End(request ? request->LoadAsset(fileItem->assetsPath, assetType) : nullptr);
}

void BundleAssetAsync::SetClass(const AssetClass& type) {
    if (loadState == LoadState::Finished) BundleAsset::SetClass(type);
    else if (!mRequestedClass) mRequestedClass = &type;
}

void BundleAssetAsync::End(std::shared_ptr<AssetObject> loaded) {
    asset = std::move(loaded);
    assetBundleRequest = nullptr;
    loadState = LoadState::Finished;
    if (mRequestedClass) BundleAsset::SetClass(*mRequestedClass);
}

bool BundleAssetAsync::BundleFailed() const {
    if (!request || !request->error.empty()) return true;
    return std::any_of(request->dependencies.begin(), request->dependencies.end(),
                       [](const auto& dependency) { return !dependency->error.empty(); });
}

bool BundleAssetAsync::isDone() {
    if (loadState == LoadState::Finished || BundleFailed()) return true;

    // First step: wait for the bundle, then start loading the asset from it.
    if (loadState == LoadState::Bundle) {
        if (!request->isDone()) return false;
        assetBundleRequest = request->LoadAssetAsync(fileItem->assetsPath, assetType);
        if (!assetBundleRequest) {
            // The bundle doesn't contain the asset.
            loadState = LoadState::Finished;
            return true;
        }
        loadState = LoadState::Asset;
        return false;
    }

    // Second step: wait for the asset.
    if (!assetBundleRequest->IsDone()) return false;
    End(assetBundleRequest->Asset());
    return true;
}

}  // namespace Quillory
