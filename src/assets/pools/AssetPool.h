#pragma once

#include "assets/pools/PoolItem.h"

namespace Quillory {

/// A pool for one asset. Lends the asset itself, or objects created from it.
class AssetPool {
public:
    enum AssetType : int32_t { GameObject = 0, AudioClip = 1, BehaviourTree = 2, AnimationClip = 3 };

    /// Position of idle scene objects.
    static constexpr Vector3 OutScreenPosition{-5000, -5000, 0};

    /// Creates a pool from `instance` or, if that is null, from the asset at `path`. If there is no suitable asset, the
    /// pool lends nothing.
    static std::unique_ptr<AssetPool> NewAssetPool(AssetType assetType, const std::string& path,
                                                   const PoolItem& instance);

    /// Returns the type of pool for assets of this class. Throws `Error` if there is none.
    static AssetType TypeOf(const AssetClass& type);

    virtual ~AssetPool() = default;

    /// Lends an object. Null if there is no suitable asset.
    virtual PoolItem AllocatedObject() { return {}; }
    virtual void DeallocatedObject(const PoolItem&) {}
    /// Creates `count` more idle objects.
    virtual void ReserveObject(int /*count*/) {}
    virtual bool IsObjectInPool(const PoolItem&) const { return false; }
    virtual int GetDeactiveCount() const { return 0; }
    /// Destroys the idle objects and releases the asset.
    void ReleaseMemory();

protected:
    virtual void DestroyIdle() {}

    std::string assetResPath;

private:
    /// Whether the pool has loaded its asset, and therefore has to release it.
    bool mHasLoadedAsset = false;
};

}  // namespace Quillory
