#pragma once

#include "assets/pools/PoolItem.h"
#include "core/managers/IManager.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

/// Creates objects from templates. Used by the `UIManager` and the `PrefabRecycler`. Access it with
/// `Manager::Get<IInstantiateManager>()`.
class IInstantiateManager : public IManager {
public:
    bool Init() override { return true; }
    void Terminate() override {}

    virtual SceneObject& Instantiate(const ObjectTemplate& _res) = 0;
    /// Creates a copy that is already at its position when `Awake` is called. Null if `_res` is null.
    virtual SceneObject* Instantiate(const ObjectTemplate* _res, const Vector3& pos, const Quaternion& rot) = 0;
    /// Copies a scene object, a template or another asset. Null if `_res` is null.
    virtual PoolItem Instantiate(const PoolItem& _res) = 0;
};

/// The default `IInstantiateManager`. If a copy has an animation, shows its first frame but doesn't play it.
class DefaultInstantiate final : public IInstantiateManager {
public:
    SceneObject& Instantiate(const ObjectTemplate& _res) override;
    SceneObject* Instantiate(const ObjectTemplate* _res, const Vector3& pos, const Quaternion& rot) override;
    PoolItem Instantiate(const PoolItem& _res) override;

private:
    static SceneObject& InitAnimation(SceneObject& object);
};

}  // namespace Quillory
