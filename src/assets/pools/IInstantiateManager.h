#pragma once

#include "assets/pools/PoolObject.h"
#include "core/managers/IManager.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

/// Copies the templates of windows and other kept objects: `Manager::Get<IInstantiateManager>()`.
class IInstantiateManager : public IManager {
public:
    bool Init() override { return true; }
    void Terminate() override {}

    virtual SceneObject& Instantiate(const ObjectTemplate& _res) = 0;
    /// A copy of a template, in its place before it wakes up. None for none.
    virtual SceneObject* Instantiate(const ObjectTemplate* _res, const Vector3& pos, const Quaternion& rot) = 0;
    /// A copy of anything that a pool can lend. None for none.
    virtual PoolObject Instantiate(const PoolObject& _res) = 0;
};

/// Copies with the engine. A copy that plays an animation stands still, in the first picture of it.
class DefaultInstantiate final : public IInstantiateManager {
public:
    SceneObject& Instantiate(const ObjectTemplate& _res) override;
    SceneObject* Instantiate(const ObjectTemplate* _res, const Vector3& pos, const Quaternion& rot) override;
    PoolObject Instantiate(const PoolObject& _res) override;

private:
    static SceneObject& InitAnimation(SceneObject& object);
};

}  // namespace Quillory
