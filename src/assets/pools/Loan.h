#pragma once

#include "assets/pools/AssetPool.h"

namespace Quillory {

class AssetPoolManager;

/// A scene object or asset borrowed from a pool. It returns to the pool automatically when the `Loan` is destroyed or
/// gets a new value. If the pool no longer exists by then, a scene object is destroyed. A `Loan` converts to false if
/// there was no suitable asset to borrow.
class Loan {
public:
    Loan() = default;
    Loan(Loan&& other) noexcept { Swap(other); }
    Loan& operator=(Loan&& other) noexcept;
    ~Loan();

    explicit operator bool() const { return static_cast<bool>(mItem); }
    const std::string& Path() const { return mPath; }

protected:
    Loan(const AssetClass& type, std::string path);

    PoolObject mItem;

private:
    void Swap(Loan& other) noexcept;

    Ref<AssetPoolManager> mPools;
    std::string mPath;
};

/// A scene object borrowed from a pool: `LentObject spark("GFX/Spark")`. The object is off screen, so set its position.
/// Otherwise, it is still in the state in which its last user left it.
class LentObject : public Loan {
public:
    LentObject() = default;
    explicit LentObject(std::string path);

    SceneObject* Get() const { return mItem.Object(); }
    SceneObject* operator->() const { return &**this; }
    SceneObject& operator*() const { return need(Get(), "pooled object"); }
};

/// An asset borrowed from a pool: `LentAsset<AudioClip> shot("Audio/Shot")`. Each user of a behaviour tree gets a
/// separate copy. All users of any other asset share it.
template <class T>
class LentAsset : public Loan {
public:
    LentAsset() = default;
    explicit LentAsset(std::string path) : Loan(kAssetClass<T>, std::move(path)) {}

    T* Get() const { return mItem.As<T>(); }
    T* operator->() const { return &**this; }
    T& operator*() const { return need(Get(), "pooled asset"); }
};

}  // namespace Quillory
