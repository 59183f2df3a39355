#pragma once

#include <deque>

#include "assets/pools/AssetPool.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

/// Copies of an object template. Idle ones stand out of sight, on a layer of their own.
class GameObjectAssetPool final : public AssetPool {
public:
    GameObjectAssetPool(const std::string& path, ObjectTemplate asset);

    /// Lends a copy. One that comes back into use stays where it is: the caller places it.
    PoolObject AllocatedObject() override;
    void DeallocatedObject(const PoolObject& lent) override;
    void ReserveObject(int count) override;
    bool IsObjectInPool(const PoolObject& lent) const override;
    int GetDeactiveCount() const override { return static_cast<int>(deactiveObjects.size()); }

protected:
    void DestroyIdle() override;

private:
    /// Makes a copy, which is gone when it destroys itself on waking up.
    Ref<SceneObject> Clone();
    void Park(SceneObject& object);

    ObjectTemplate assetObject;
    int gameObjectOriginalLayer;
    int mPoolLayer;
    /// Whether idle objects are switched off, and not just out of sight.
    bool mSwitches;
    std::deque<Ref<SceneObject>> deactiveObjects;
};

}  // namespace Quillory
