#pragma once

#include "assets/pools/AssetPool.h"
#include "core/managers/IManager.h"

namespace Quillory {

/// Lends objects made from assets, and takes them back for the next user: one pool a path. The asset type counts only
/// for the first call of a path. `LentObject` and `LentAsset` are the short way to it.
class AssetPoolManager final : public IManager, public Tracked {
public:
    /// The one manager; none until the launcher has made it.
    static AssetPoolManager* Instance();

    /// Lends an object; none when its asset cannot be had. A scene object comes as its last user left it: place it.
    PoolObject Allocated(AssetPool::AssetType assetType, const std::string& path);
    /// Takes an object back. One whose path has no pool yet stays with its user; the pool is made, from
    /// `instanceObject` if it is given.
    void Deallocated(AssetPool::AssetType assetType, const std::string& path, const PoolObject& deallocatedObject,
                     const PoolObject& instanceObject = {});
    bool IsObjectInPool(AssetPool::AssetType assetType, const std::string& path, const PoolObject& object) const;
    /// When fewer than `count` objects are idle, makes `count` more.
    void Reserve(AssetPool::AssetType assetType, const std::string& path, int count);

    bool HasPool(const std::string& path) const { return Find(path) != nullptr; }

    /// Empties one pool, or all of them and the caches beside them.
    void ReleaseMemory(const std::string& path);
    void ReleaseMemory();

    bool Init() override { return true; }
    void Terminate() override;

private:
    friend class Loan;

    /// Shared: what a pool calls may release it.
    std::shared_ptr<AssetPool> Find(const std::string& path) const;
    std::shared_ptr<AssetPool> FindOrMake(AssetPool::AssetType assetType, const std::string& path,
                                          const PoolObject& instance = {});

    std::unordered_map<std::string, std::shared_ptr<AssetPool>> AssetPoolDic;
};

}  // namespace Quillory
