#include "assets/Assets.h"

#include "assets/AssetServices.h"
#include "assets/Manifest.h"
#include "assets/SharedPtrPool.h"
#include "core/managers/AppParams.h"
#include "engine/render/materials/Sprite.h"

namespace Quillory {

namespace {

struct AssetState {
    Manifest manifest;
    PathMap<std::shared_ptr<Asset>> assets;
    /// Whether a new asset was loaded since the last `Update`.
    bool isLoadingAsset = false;
};

AssetState& State() {
    return Runtime::State<AssetState>();
}

std::shared_ptr<Asset> CreateAssetRuntime(std::shared_ptr<const FileItem> fileItem, const AssetClass* type,
                                          bool asyncMode) {
    std::shared_ptr<Asset> record;
    if (!AppParams::loadFromBundles) record = std::make_shared<Asset>();
    else if (asyncMode) record = SharedPtrPool<BundleAssetAsync>::Take();
    else record = SharedPtrPool<BundleAsset>::Take();
    const AssetClass* fixed = fileItem->type;
    record->SetAsset(std::move(fileItem), fixed ? fixed : type);
    record->sign = Assets::GetSign();
    return record;
}

/// Keeps an asset loaded for an `AssetRef` of the engine. The destructor releases the asset.
struct EngineReference {
    ~EngineReference() {
        if (!record->IsClean && record->clearCount == clearCount && record->references > 0) record->Release();
    }

    std::shared_ptr<Asset> record;
    std::shared_ptr<AssetObject> object;
    int clearCount = record->clearCount;
};

/// Loads an asset for an `AssetRef` of the engine. Returns a pointer to its value (for example a `Texture`), or null.
/// The asset stays loaded until this pointer and its copies are destroyed.
std::shared_ptr<void> LoadForEngine(const std::string& path, const AssetClass& type) {
    Assets::Load(path, &type);
    auto record = Assets::Find(path);
    if (!record) return nullptr;
    const auto reference = std::make_shared<EngineReference>(record);
    // The asset may still be loading for a caller of `LoadAsync`.
    record->Finish();
    reference->object = record->asset;

    // The path may have been loaded as a sprite before. Use the sprite's texture.
    if (&type == &kAssetClass<Texture>) {
        if (Texture* texture = Assets::Cast<Texture>(reference->object.get())) return {reference, texture};
    }

    // It may also have been loaded as an asset of another class with the same name.
    const bool hasRequestedClass = reference->object && &reference->object->Class() == &type;
    if (!hasRequestedClass) reference->object = record->LoadAs(type);
    if (!reference->object) return nullptr;
    return {reference, reference->object->Value().get()};
}

}  // namespace

void Assets::Init() {
    State().manifest.Init();
    AssetPaths::SetLoader(&LoadForEngine);
}

std::shared_ptr<Asset> Assets::Find(std::string_view relativePath) {
    const auto found = State().assets.find(relativePath);
    return found == State().assets.end() ? nullptr : found->second;
}

AssetObject* Assets::Load(std::string_view relativePath, const AssetClass* type) {
    const auto found = State().assets.find(relativePath);
    if (found == State().assets.end()) {
        const auto loaded = LoadInternal(relativePath, type, false);
        return loaded ? loaded->asset.get() : nullptr;
    }
    Asset& record = *found->second;
    if (record.NeedsUpdate() || (type && !record.assetType)) return AddUser(found->second, type)->asset.get();
    ++record.references;
    return record.asset.get();
}

void Assets::LoadAsync(const Asset::Listener& listener, std::string_view relativePath, const AssetClass* type) {
    const auto found = Find(relativePath);
    const auto record = found ? AddUser(found, type) : LoadInternal(relativePath, type, true);
    if (record && listener) record->AddCompletedLisenter(listener);
    if (!record) listener(nullptr);
}

std::shared_ptr<Asset> Assets::AddUser(std::shared_ptr<Asset> record, const AssetClass* type) {
    if (record->IsClean) {
        // The next `Update` would have unloaded the asset. Keep it for the new user.
        record->IsClean = false;
        record->references = 0;
        record->sign = GetSign();
    }
    record->Retain();
    if (type && !record->assetType) record->SetClass(*type);
    return record;
}

std::shared_ptr<Asset> Assets::LoadInternal(std::string_view relativePath, const AssetClass* type, bool asyncMode) {
    auto item = State().manifest.GetFileItem(relativePath);
    if (!item) return nullptr;
    auto record = CreateAssetRuntime(std::move(item), type, asyncMode);
    // Add the record before loading: the load may run code that requests the same asset again.
    State().assets.emplace(relativePath, record);
    State().isLoadingAsset = true;
    record->Load();
    record->Retain();
    return record;
}

Texture* Assets::TextureOf(AssetObject* object) {
    if (!object) return nullptr;
    const Sprite* sprite = object->As<Sprite>();
    return sprite ? sprite->GetTexture() : object->As<Texture>();
}

void Assets::Release(std::string_view relativePath, const Asset::Listener& listener) {
    const auto record = Find(relativePath);
    if (!record) return;
    if (listener) record->RemoveCompletedLisenter(listener);
    record->Release();
}

bool Assets::IsFileExist(std::string_view relativePath) {
    return State().manifest.GetFileItem(relativePath) != nullptr;
}

void Assets::Unload() {
    // Empty the cache first: unloading one asset may release other assets.
    std::vector<std::shared_ptr<Asset>> all;
    for (auto& [path, record] : State().assets) all.push_back(std::move(record));
    State().assets.clear();
    for (const auto& record : all) record->Unload();
}

void Assets::Unload(AssetSign sign) {
    for (const auto& [path, record] : State().assets) {
        if (record->sign == sign && record->assetType == &kAssetClass<Sprite>) record->Clear();
    }
}

void Assets::Update() {
    // After a new asset was loaded, skip one update.
    if (State().isLoadingAsset) {
        State().isLoadingAsset = false;
        return;
    }
    // Copy the list first: listeners may load or release assets.
    std::vector<std::shared_ptr<Asset>> toUpdate, toUnload;
    for (const auto& [path, record] : State().assets) {
        if (record->NeedsUpdate()) toUpdate.push_back(record);
    }
    // The listeners are notified in the order of their requests.
    std::ranges::stable_sort(toUpdate, {}, &Asset::FirstRequest);
    for (auto& record : toUpdate) {
        const bool isLoading = record->Update();
        if (!isLoading && record->references <= 0) toUnload.push_back(std::move(record));
    }
    for (const auto& record : toUnload) {
        // The listener of another asset may have requested this one again, or unloaded it.
        if (record->references > 0 || !record->fileItem) continue;
        State().assets.erase(record->fileItem->relativePath);
        record->Unload();
    }
}

AssetSign Assets::GetSign() {
    const std::string stage = Runtime::State<AssetServices>().stageName.CallOr({});
    return stage == "BattleStage" ? AssetSign::Ingame : AssetSign::Common;
}

const Manifest& Assets::PathManifest() {
    return State().manifest;
}

}  // namespace Quillory
