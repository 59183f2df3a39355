#pragma once

#include "assets/pools/AssetPool.h"

namespace Quillory {

class AssetPoolManager;

/// An object or asset lent by the pool for its path. It is returned when the loan is destroyed or assigned to. If the
/// pool no longer exists, a scene object is destroyed instead. Converts to false if there is no suitable asset.
class Loan {
public:
    Loan() = default;
    Loan(Loan&& other) noexcept { Swap(other); }
    Loan& operator=(Loan&& other) noexcept;
    ~Loan();

    explicit operator bool() const { return static_cast<bool>(mLent); }
    const std::string& Path() const { return mPath; }

protected:
    Loan(const AssetClass& type, std::string path);

    PoolObject mLent;

private:
    void Swap(Loan& other) noexcept;

    Ref<AssetPoolManager> mPools;
    std::string mPath;
};

/// A lent scene object: `LentObject spark("GFX/Spark")`. It is still in the state in which its last user left it, but
/// off screen, so set its position.
class LentObject : public Loan {
public:
    LentObject() = default;
    explicit LentObject(std::string path);

    SceneObject* Get() const { return mLent.Object(); }
    SceneObject* operator->() const { return &**this; }
    SceneObject& operator*() const { return need(Get(), "lent object"); }
};

/// A lent asset: `LentAsset<AudioClip> shot("Audio/Shot")`. Each loan of a behaviour tree is a separate copy; other
/// assets are shared.
template <class T>
class LentAsset : public Loan {
public:
    LentAsset() = default;
    explicit LentAsset(std::string path) : Loan(kAssetClass<T>, std::move(path)) {}

    T* Get() const { return mLent.As<T>(); }
    T* operator->() const { return &**this; }
    T& operator*() const { return need(Get(), "lent asset"); }
};

}  // namespace Quillory
