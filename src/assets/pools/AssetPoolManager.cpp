#include "assets/pools/AssetPoolManager.h"

#include "assets/AssetServices.h"
#include "core/managers/Manager.h"
#include "core/profiling/ProfilerSample.h"
#include "engine/base/Debug.h"

namespace Quillory {

namespace {

/// Maximum number of objects that `Reserve` creates in one call. A battle with 100 players needs 3000.
constexpr int kMaxReserved = 5000;

struct CachedManager {
    Ref<AssetPoolManager> instance;
};

}  // namespace

AssetPoolManager* AssetPoolManager::Instance() {
    Ref<AssetPoolManager>& instance = Runtime::State<CachedManager>().instance;
    if (!instance) instance = Manager::Get<AssetPoolManager>();
    return instance.Get();
}

std::shared_ptr<AssetPool> AssetPoolManager::Find(const std::string& path) const {
    const auto found = AssetPoolDic.find(path);
    return found == AssetPoolDic.end() ? nullptr : found->second;
}

std::shared_ptr<AssetPool> AssetPoolManager::FindOrMake(AssetPool::AssetType assetType, const std::string& path,
                                                        const PoolItem& instance) {
    if (auto pool = Find(path)) return pool;
    auto pool = AssetPool::NewAssetPool(assetType, path, instance);
    return AssetPoolDic[path] = std::move(pool);
}

PoolItem AssetPoolManager::Allocated(AssetPool::AssetType assetType, const std::string& path) {
    auto pool = Find(path);
    if (!pool) {
        const ProfilerSample sample("AssetPool.Load");
        pool = FindOrMake(assetType, path);
    }
    return pool->AllocatedObject();
}

void AssetPoolManager::Deallocated(AssetPool::AssetType assetType, const std::string& path,
                                   const PoolItem& deallocatedObject, const PoolItem& instanceObject) {
    if (!deallocatedObject) return;
    if (const auto pool = Find(path)) pool->DeallocatedObject(deallocatedObject);
    else FindOrMake(assetType, path, instanceObject);
}

bool AssetPoolManager::IsObjectInPool(AssetPool::AssetType, const std::string& path, const PoolItem& object) const {
    const auto pool = Find(path);
    return object && pool && pool->IsObjectInPool(object);
}

void AssetPoolManager::Reserve(AssetPool::AssetType assetType, const std::string& path, int count) {
    if (count > kMaxReserved) {
        Debug::LogError("Can't reserve {0} copies of {1}: the limit is {2}", count, path, kMaxReserved);
        count = kMaxReserved;
    }
    const auto pool = FindOrMake(assetType, path);
    if (pool->GetDeactiveCount() < count) pool->ReserveObject(count);
    // The `Awake` of a new object may have released this pool. In that case, release the pool again, to destroy the
    // objects that were created afterwards.
    if (Find(path) != pool) pool->ReleaseMemory();
}

void AssetPoolManager::ReleaseMemory(const std::string& path) {
    if (path.empty()) return Debug::LogError("Path is Null or Empty!!!");
    if (const auto pool = AssetPoolDic.extract(path)) pool.mapped()->ReleaseMemory();
}

void AssetPoolManager::ReleaseMemory() {
    const AssetServices& services = Runtime::State<AssetServices>();
    // Clear the particles first: this returns their objects to the pools.
    services.clearParticles();
    // Remove one pool at a time, because other code may create new pools while objects are being destroyed.
    while (!AssetPoolDic.empty()) AssetPoolDic.extract(AssetPoolDic.begin()).mapped()->ReleaseMemory();
    Runtime::State<CachedManager>().instance = nullptr;
    services.clearSkins();
}

void AssetPoolManager::Terminate() {
    ReleaseMemory();
    Runtime::State<AssetServices>().clearHiddenObjects();
}

}  // namespace Quillory
