#include "assets/pools/AssetPool.h"

#include <deque>

#include "assets/Assets.h"
#include "assets/pools/GameObjectAssetPool.h"
#include "engine/animation/Animation.h"
#include "engine/base/Debug.h"
#include "engine/sound/AudioClip.h"

namespace Quillory {

namespace {

/// Lends copies of an asset, for example of a behaviour tree.
class NormalAssetPool final : public AssetPool {
public:
    explicit NormalAssetPool(std::shared_ptr<AssetObject> asset) : assetObject(std::move(asset)) {}

    PoolItem AllocatedObject() override {
        if (deactiveObjects.empty()) return assetObject->Class().clone(*assetObject);
        PoolItem object = deactiveObjects.front();
        deactiveObjects.pop_front();
        return object;
    }

    void DeallocatedObject(const PoolItem& object) override {
        if (IsObjectInPool(object)) return Debug::LogWarning("{0} was returned to its pool twice", assetResPath);
        deactiveObjects.push_back(object);
    }

    void ReserveObject(int count) override {
        for (int i = 0; i < count; ++i) deactiveObjects.emplace_back(assetObject->Class().clone(*assetObject));
    }

    bool IsObjectInPool(const PoolItem& object) const override {
        return std::find(deactiveObjects.begin(), deactiveObjects.end(), object) != deactiveObjects.end();
    }

    int GetDeactiveCount() const override { return static_cast<int>(deactiveObjects.size()); }

protected:
    void DestroyIdle() override { deactiveObjects.clear(); }

private:
    std::shared_ptr<AssetObject> assetObject;
    std::deque<PoolItem> deactiveObjects;
};

/// Lends the same asset, for example a sound, to all users.
class SingleAssetPool final : public AssetPool {
public:
    explicit SingleAssetPool(std::shared_ptr<AssetObject> asset) : assetObject(std::move(asset)) {}

    PoolItem AllocatedObject() override { return assetObject; }

private:
    std::shared_ptr<AssetObject> assetObject;
};

/// Stands in for the pool of a missing asset. Lends nothing.
class EmptyAssetPool final : public AssetPool {};

/// Returns the asset class that a type of pool needs; null if it accepts any class.
const AssetClass* GetObjectType(AssetPool::AssetType type) {
    switch (type) {
        case AssetPool::GameObject: return &kAssetClass<ObjectTemplate>;
        case AssetPool::AudioClip: return &kAssetClass<AudioClip>;
        case AssetPool::BehaviourTree: return AssetClass::OfKind("tree");
        case AssetPool::AnimationClip: return &kAssetClass<AnimationClip>;
    }
    return nullptr;
}

/// Loads the asset for a pool. Returns null if it is missing or of the wrong class. In any case, the caller has to
/// release the path.
PoolItem LoadTemplate(AssetPool::AssetType type, const std::string& path) {
    const AssetClass* assetClass = GetObjectType(type);
    // Finish an asynchronous load first. The pool is created only once, so if the asset isn't loaded by then, the pool
    // stays empty.
    if (const auto loading = Assets::Find(path)) loading->Finish();
    // `Load` returns a plain pointer, but the pool needs a shared one, which is in the record of the asset.
    Assets::Load(path, assetClass);
    const auto record = Assets::Find(path);
    if (!record || !record->asset) return nullptr;
    const bool hasClass = !assetClass || &record->asset->Class() == assetClass;
    return hasClass ? PoolItem(record->asset) : nullptr;
}

/// Creates a pool that lends copies of `original`, or `original` itself. Returns null if it isn't suitable for this
/// type of pool.
std::unique_ptr<AssetPool> PoolOf(AssetPool::AssetType type, const std::string& path, const PoolItem& original) {
    switch (type) {
        case AssetPool::GameObject:
            if (const SceneObject* object = original.Object()) {
                return std::make_unique<GameObjectAssetPool>(path, *ObjectTemplate::Of(*object));
            }
            if (const auto* asset = original.As<ObjectTemplate>()) {
                return std::make_unique<GameObjectAssetPool>(path, *asset);
            }
            break;
        case AssetPool::BehaviourTree:
            if (original.Asset()) return std::make_unique<NormalAssetPool>(original.Asset());
            break;
        case AssetPool::AudioClip:
        case AssetPool::AnimationClip:
            if (original.Asset()) return std::make_unique<SingleAssetPool>(original.Asset());
            break;
    }
    return nullptr;
}

}  // namespace

std::unique_ptr<AssetPool> AssetPool::NewAssetPool(AssetType assetType, const std::string& path,
                                                   const PoolItem& instance) {
    const bool loadsAsset = !instance;
    auto pool = PoolOf(assetType, path, loadsAsset ? LoadTemplate(assetType, path) : instance);
    if (!pool) {
        if (loadsAsset) Assets::Release(path);
        return std::make_unique<EmptyAssetPool>();
    }
    pool->assetResPath = path;
    // `ReleaseMemory` releases the asset.
    pool->mHasLoadedAsset = loadsAsset;
    return pool;
}

AssetPool::AssetType AssetPool::TypeOf(const AssetClass& type) {
    for (const AssetType candidate : {GameObject, AudioClip, AnimationClip, BehaviourTree}) {
        if (GetObjectType(candidate) == &type) return candidate;
    }
    throw Error("There is no pool for assets of the kind " + std::string(type.kind));
}

void AssetPool::ReleaseMemory() {
    DestroyIdle();
    if (!mHasLoadedAsset) return;
    mHasLoadedAsset = false;
    Assets::Release(assetResPath);
}

}  // namespace Quillory
