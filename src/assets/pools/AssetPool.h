#pragma once

#include "assets/pools/PoolObject.h"

namespace Quillory {

/// The objects of one asset path.
class AssetPool {
public:
    enum AssetType : int32_t { GameObject = 0, AudioClip = 1, BehaviourTree = 2, AnimationClip = 3 };

    /// Where idle scene objects stand.
    static constexpr Vector3 OutScreenPosition{-5000, -5000, 0};

    /// Makes a pool from `instance`, or else the path's asset. What cannot be had gets a pool that lends nothing.
    static std::unique_ptr<AssetPool> NewAssetPool(AssetType assetType, const std::string& path,
                                                   const PoolObject& instance);

    /// The type whose pool lends this class. Throws `Error` for a class that no pool lends.
    static AssetType TypeOf(const AssetClass& type);

    virtual ~AssetPool() = default;

    /// Lends an object; none when the asset cannot be had.
    virtual PoolObject AllocatedObject() { return {}; }
    virtual void DeallocatedObject(const PoolObject&) {}
    /// Makes `count` more idle objects.
    virtual void ReserveObject(int /*count*/) {}
    virtual bool IsObjectInPool(const PoolObject&) const { return false; }
    virtual int GetDeactiveCount() const { return 0; }
    /// Destroys the idle objects and gives the asset back.
    void ReleaseMemory();

protected:
    virtual void DestroyIdle() {}

    std::string assetResPath;

private:
    /// Whether the pool counts as a user of its asset.
    bool mHoldsAsset = false;
};

}  // namespace Quillory
