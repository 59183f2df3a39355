#pragma once

#include <deque>

#include "assets/pools/AssetPool.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

/// Lends copies of an object template. Idle copies are off screen, on a separate layer.
class GameObjectAssetPool final : public AssetPool {
public:
    GameObjectAssetPool(const std::string& path, ObjectTemplate asset);

    /// Lends a copy of the template. The caller has to set the copy's position.
    PoolItem AllocatedObject() override;
    void DeallocatedObject(const PoolItem& lent) override;
    void ReserveObject(int count) override;
    bool IsObjectInPool(const PoolItem& lent) const override;
    int GetDeactiveCount() const override { return static_cast<int>(deactiveObjects.size()); }

protected:
    void DestroyIdle() override;

private:
    /// Creates a copy of the template. Null if the copy destroys itself in the `Awake` of a component.
    Ref<SceneObject> Clone();
    void AddIdle(SceneObject& object);

    ObjectTemplate assetObject;
    int gameObjectOriginalLayer;
    int mPoolLayer;
    /// Whether idle objects are also deactivated, not just moved off screen.
    bool mDeactivatesIdle;
    std::deque<Ref<SceneObject>> deactiveObjects;
};

}  // namespace Quillory
