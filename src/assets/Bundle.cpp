/*
 * Opens bundle files, at once or through a request that finishes later, and hands out their
 * assets. `Load` runs the class's `OnLoad`; `Update` is then polled until `isDone`, and calls the
 * listeners. In the asynchronous classes, `assetBundle` turns the request into `mAssetBundle`, so
 * a failed open sets `error` only on that call. `Release` just lowers the count, while `Unload`
 * closes the file and releases the dependencies.
 */
#include "assets/Bundle.h"

#include "core/profiling/ProfilerFactory.h"
#include "engine/render/materials/Sprite.h"
#include "platform/store/AssetPacks.h"

namespace Quillory {

// Keeps the open file, listeners and dependencies, so `Unload` must have run before.
void Bundle::SetPath(std::string url) {
    path = std::move(url);
    references = 0;
    error.clear();
    releaseTime.reset();
}

void Bundle::Unload() {
    OnUnload();
    mListeners.Clear();
    mNeedsUpdate = false;
    // The list is emptied first, so a second `Unload` can't release the dependencies twice.
    for (const auto& dependency : std::exchange(dependencies, {})) dependency->Release();
    playAssetPack = nullptr;
}

void Bundle::Retain() {
    releaseTime.reset();
    ++references;
}

void Bundle::Release() {
    if (--references < 0) Debug::LogError("[Assets]refCount < 0");
}

void Bundle::AddCompletedLisenter(const Listener& listener) {
    mListeners.Add(listener);
    mNeedsUpdate = true;
}

bool Bundle::Update() {
    if (!mNeedsUpdate) return false;
    if (!isDone()) return true;
    // Cleared before the call, so that a listener added during it sets the flag again.
    mNeedsUpdate = false;
    mListeners.Call(assetBundle());
    return false;
}

std::shared_ptr<AssetObject> Bundle::LoadAsset(const std::string& assetName, const AssetClass* type) {
    const auto profiler =
        type == &kAssetClass<Sprite> ? ProfilerFactory::GetAndStartProfiler("Bundle.LoadSpriteAsset") : nullptr;
    AssetBundle* bundle = error.empty() ? assetBundle() : nullptr;
    return bundle ? bundle->LoadAsset(assetName, type) : nullptr;
}

std::shared_ptr<AssetBundleRequest> Bundle::LoadAssetAsync(const std::string& assetName, const AssetClass* type) {
    // `assetBundle()` also fills `mAssetBundle` from a pending request, which the next line needs.
    if (!error.empty() || !assetBundle()) return nullptr;
    return AssetBundleRequest::Start(mAssetBundle, assetName, type);
}

std::string Bundle::FilePath() const {
    return playAssetPack ? playAssetPack->PathOf(path) : path;
}

void Bundle::OnLoad(uint32_t crc) {
    mAssetBundle = AssetBundle::LoadFromFile(FilePath(), crc);
    if (!mAssetBundle) error = path + " LoadFromFile failed.";
}

void Bundle::OnUnload() {
    if (const auto bundle = std::exchange(mAssetBundle, nullptr)) bundle->Unload();
}

void BundleAsync::OnLoad(uint32_t crc) {
    mRequest = AssetBundleCreateRequest::FromFile(FilePath(), crc);
    mNeedsUpdate = true;
}

bool BundleAsync::isDone() {
    if (!error.empty()) return true;
    for (const auto& dependency : dependencies) {
        // A dependency known to have failed ends the wait, even if other files are still opening.
        if (!dependency->error.empty()) return true;
        if (!dependency->IsOpened()) return false;
    }
    return IsOpened();
}

bool BundleAsync::IsOpened() const {
    // After `assetBundle` has taken the request, the null pointer counts as open.
    return !mRequest || mRequest->IsDone();
}

AssetBundle* BundleAsync::assetBundle() {
    if (mRequest) {
        mAssetBundle = std::exchange(mRequest, nullptr)->Bundle();
        if (!mAssetBundle) error = path + " LoadFromFileAsync falied.";
    }
    return mAssetBundle.get();
}

void BundleAsync::OnUnload() {
    mRequest = nullptr;
    Bundle::OnUnload();
}

void BundleWWW::OnLoad(uint32_t) {
    mRequest = AssetBundleCreateRequest::FromFile(path.substr(std::string_view("file://").size()));
    mNeedsUpdate = true;
}

}  // namespace Quillory
