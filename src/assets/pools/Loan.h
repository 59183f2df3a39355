#pragma once

#include "assets/pools/AssetPool.h"

namespace Quillory {

class AssetPoolManager;

/// Something out of the pool of a path, given back when this goes or gets another value. False when the asset cannot be
/// had. A scene object whose pool is gone by then is destroyed.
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

/// A lent scene object: `LentObject spark("GFX/Spark")`. It comes as its last user left it, far off: place it.
class LentObject : public Loan {
public:
    LentObject() = default;
    explicit LentObject(std::string path);

    SceneObject* Get() const { return mLent.Object(); }
    SceneObject* operator->() const { return &**this; }
    SceneObject& operator*() const { return need(Get(), "lent object"); }
};

/// A lent asset: `LentAsset<AudioClip> shot("Audio/Shot")`. Behaviour trees come as copies, others are shared.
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
