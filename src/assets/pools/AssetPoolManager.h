#pragma once

#include "assets/pools/AssetPool.h"
#include "core/managers/IManager.h"

namespace Quillory {

/// Lends objects created from assets, and reuses them. There is one pool per path; the first call for a path determines
/// its asset type. Prefer `PooledObject` and `PooledAsset`, which return the object automatically.
class AssetPoolManager final : public IManager, public Tracked {
public:
    /// Null until the launcher has created the manager.
    static AssetPoolManager* Instance();

    /// Lends an object. Null if there is no suitable asset. A reused scene object is still in the state in which its
    /// last user left it, but off screen, so set its position.
    PoolItem Allocated(AssetPool::AssetType assetType, const std::string& path);
    /// Returns an object to the pool for its path. If there is no such pool, creates one (from `instanceObject`, if
    /// given), but leaves the object to the caller.
    void Deallocated(AssetPool::AssetType assetType, const std::string& path, const PoolItem& deallocatedObject,
                     const PoolItem& instanceObject = {});
    bool IsObjectInPool(AssetPool::AssetType assetType, const std::string& path, const PoolItem& object) const;
    /// If fewer than `count` objects are idle, creates `count` more.
    void Reserve(AssetPool::AssetType assetType, const std::string& path, int count);

    bool HasPool(const std::string& path) const { return Find(path) != nullptr; }

    /// Removes the pool for a path, and destroys its idle objects.
    void ReleaseMemory(const std::string& path);
    /// Removes all pools with their idle objects, and clears the caches of particles and skins.
    void ReleaseMemory();

    bool Init() override { return true; }
    void Terminate() override;

private:
    friend class PoolHandle;

    /// Returns a shared pointer, because the pool may be released while it calls other code.
    std::shared_ptr<AssetPool> Find(const std::string& path) const;
    std::shared_ptr<AssetPool> FindOrMake(AssetPool::AssetType assetType, const std::string& path,
                                          const PoolItem& instance = {});

    std::unordered_map<std::string, std::shared_ptr<AssetPool>> AssetPoolDic;
};

}  // namespace Quillory
