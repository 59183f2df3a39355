#pragma once

#include <string>
#include <vector>

#include "ecs/world/GameComponents.h"
#include "engine/base/Ref.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

class SceneObject;

/// Bare bodies for what is thrown with real physics; on the scene entity.
class PVE2SceneRagdollPoolComponent final : public IComponent {
public:
    /// So many ragdolls of this model wait ready.
    void InitPool(const std::string& /*path*/, int32_t /*count*/) {
        NotBuiltYet("PVE2SceneRagdollPoolComponent::InitPool");
    }

    /// So many wait ready.
    void InitPhysxSimPool(int32_t count);
    /// Inactive, with a `Rigidbody`. It ends with the battle at the latest.
    SceneObject& GetPhysxSimGO();
    void ReleasePhysxSimGO(SceneObject& body);

    void InternalDestroy() override;

private:
    SceneObject& MakeBody();

    Ref<SceneObject> scenePhyxSimGORoot;
    std::vector<Ref<SceneObject>> scenePhyxSimGOPool;
};

}  // namespace Quillory
