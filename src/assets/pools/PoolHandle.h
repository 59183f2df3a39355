#pragma once

#include "assets/pools/AssetPool.h"

namespace Quillory {

class AssetPoolManager;

/// A scene object or asset borrowed from a pool. It returns to the pool automatically when the `PoolHandle` is
/// destroyed or gets a new value. If the pool no longer exists by then, a scene object is destroyed. A `PoolHandle`
/// converts to false if there was no suitable asset to borrow.
class PoolHandle {
public:
    PoolHandle() = default;
    PoolHandle(PoolHandle&& other) noexcept { Swap(other); }
    PoolHandle& operator=(PoolHandle&& other) noexcept;
    ~PoolHandle();

    explicit operator bool() const { return static_cast<bool>(mItem); }
    const std::string& Path() const { return mPath; }

protected:
    PoolHandle(const AssetClass& type, std::string path);

    PoolItem mItem;

private:
    void Swap(PoolHandle& other) noexcept;

    Ref<AssetPoolManager> mPools;
    std::string mPath;
};

/// A scene object borrowed from a pool: `PooledObject spark("GFX/Spark")`. The object is off screen, so set its
/// position. Otherwise, it is still in the state in which its last user left it.
class PooledObject : public PoolHandle {
public:
    PooledObject() = default;
    explicit PooledObject(std::string path);

    SceneObject* Get() const { return mItem.Object(); }
    SceneObject* operator->() const { return &**this; }
    SceneObject& operator*() const { return need(Get(), "pooled object"); }
};

/// An asset borrowed from a pool: `PooledAsset<AudioClip> shot("Audio/Shot")`. Each user of a behaviour tree gets a
/// separate copy. All users of any other asset share it.
template <class T>
class PooledAsset : public PoolHandle {
public:
    PooledAsset() = default;
    explicit PooledAsset(std::string path) : PoolHandle(kAssetClass<T>, std::move(path)) {}

    T* Get() const { return mItem.As<T>(); }
    T* operator->() const { return &**this; }
    T& operator*() const { return need(Get(), "pooled asset"); }
};

}  // namespace Quillory
