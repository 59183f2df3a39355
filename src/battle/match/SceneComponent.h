#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/render/Camera.h"

namespace Quillory {

/// Joins the battle to the loaded scene; on the scene entity.
class SceneComponent final : public IComponent {
public:
    /// The main camera when it is first asked for; another one once that is gone.
    Camera* mainCamera();

private:
    Ref<Camera> mMainCamera;
};

}  // namespace Quillory
