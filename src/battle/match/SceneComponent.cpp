#include "battle/match/SceneComponent.h"

namespace Quillory {

Camera* SceneComponent::mainCamera() {
    if (!mMainCamera) mMainCamera = Camera::Main();
    return mMainCamera.Get();
}

REGISTER_ENTITY_COMPONENT(SceneComponent)

}  // namespace Quillory
