#pragma once

#include <map>
#include <string>
#include <vector>

#include "ecs/world/GameComponents.h"
#include "engine/base/Ref.h"

namespace Quillory {

class SceneObject;

/// Contains two kinds of pools: ragdolls for dying monsters, and plain rigidbodies for objects that are thrown with
/// real physics. Attached to the scene entity.
class PVE2SceneRagdollPoolComponent final : public IComponent {
public:
    /// Adds `count` ragdolls of this model to the pool. The pool doesn't grow on demand.
    void InitPool(const std::string& path, int32_t count);
    /// Takes an inactive ragdoll from the pool. Returns null if all are in use.
    SceneObject* GetRagdoll(const std::string& path);
    /// Returns a ragdoll to the pool. The caller must deactivate it first. Does nothing if it isn't in use.
    void ReleaseRagdoll(const std::string& path, SceneObject* model);
    /// Returns all ragdolls to the pool, even those in use. `ClearCount` then changes, so that a `RagdollComponent`
    /// notices that it has lost its ragdoll.
    void ForceClearPool();
    int32_t ClearCount() const { return mClearCount; }

    /// Fills the pool of rigidbodies up to `count`.
    void InitPhysxSimPool(int32_t count);
    /// Returns an inactive object with a `Rigidbody`. It is destroyed at the end of the battle, even if it is still in
    /// use.
    SceneObject& GetPhysxSimGO();
    void ReleasePhysxSimGO(SceneObject& body);

    void InternalDestroy() override;

private:
    struct Ragdolls {
        std::vector<Ref<SceneObject>> ready, inUse;
    };

    /// Creates an inactive object with a `Rigidbody`, with which `ParabolaComponent` simulates a flight.
    SceneObject& MakeBody();
    void TearDownRagdolls();

    Ref<SceneObject> sceneRagdollRootGO;
    std::map<std::string, Ragdolls> mRagdolls;
    int32_t mClearCount = 0;

    Ref<SceneObject> scenePhyxSimGORoot;
    std::vector<Ref<SceneObject>> scenePhyxSimGOPool;
};

}  // namespace Quillory
