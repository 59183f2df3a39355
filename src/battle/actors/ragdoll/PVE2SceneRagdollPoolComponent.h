#pragma once

#include <map>
#include <string>
#include <vector>

#include "ecs/world/GameComponents.h"
#include "engine/base/Ref.h"

namespace Quillory {

class SceneObject;

/// The ragdolls of dying monsters, and bare bodies for what is thrown with real physics; on the scene entity.
class PVE2SceneRagdollPoolComponent final : public IComponent {
public:
    /// Makes so many more ragdolls of this model, which wait ready. None is made later.
    void InitPool(const std::string& path, int32_t count);
    /// Takes a ragdoll, which is inactive; none when all are out.
    SceneObject* GetRagdoll(const std::string& path);
    /// Takes back a ragdoll that its user has switched off. Does nothing for one that is not out.
    void ReleaseRagdoll(const std::string& path, SceneObject* model);
    /// Takes back all ragdolls. Their users notice that by the count.
    void ForceClearPool();
    int32_t Clearings() const { return mClearings; }

    /// Makes so many bodies wait ready.
    void InitPhysxSimPool(int32_t count);
    /// Takes a body, inactive and with a `Rigidbody`. It ends with the battle at the latest.
    SceneObject& GetPhysxSimGO();
    void ReleasePhysxSimGO(SceneObject& body);

    void InternalDestroy() override;

private:
    struct Ragdolls {
        std::vector<Ref<SceneObject>> ready, inUse;
    };

    SceneObject& MakeBody();
    void TearDownRagdolls();

    Ref<SceneObject> sceneRagdollRootGO;
    std::map<std::string, Ragdolls> mRagdolls;
    int32_t mClearings = 0;

    Ref<SceneObject> scenePhyxSimGORoot;
    std::vector<Ref<SceneObject>> scenePhyxSimGOPool;
};

}  // namespace Quillory
