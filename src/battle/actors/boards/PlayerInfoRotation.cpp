#include "battle/actors/boards/PlayerInfoRotation.h"

#include "battle/BattleWorld.h"
#include "battle/match/SceneComponent.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/StageMembers.h"
#include "engine/scene/Transform.h"

namespace Quillory {

void CameraFacingBoard::Init() {
    if (auto* scene = GetSceneComponent<SceneComponent>()) mainCamera = scene->mainCamera();
}

Vector3 CameraFacingBoard::VectorFromCamera() const {
    return GetTransform().Position() - mainCamera->GetTransform().Position();
}

void CameraFacingBoard::Face(float scale) {
    const Vector3 direction = VectorFromCamera().Normalized();
    finalScale = scale;
    GetTransform().SetLocalScale({scale, scale, 1});
    GetTransform().SetRotation(
        Quaternion::LookRotation(direction, Cross(direction, mainCamera->GetTransform().Right())));
}

void PVEPlayerInfoRotation::UpdateRotation() {
    if (!mainCamera) return;
    const float distance = VectorFromCamera().Length();
    if (distance <= mainCamera->farPlane)
        Face(std::min(std::max(baseScale + distance * scaleRate, minScale), maxScale));
}

void PlayerInfoRotation::OnEnable() {
    // Update after the stage in which `CameraBrain` moves the camera. Otherwise, names would face the old camera
    // position for one frame after a cut.
    StageMembers<FrameStage::Particles, PlayerInfoRotation, &PlayerInfoRotation::Step>::Join(*this);
}

void EmojiInfoRotation::SimulateUpdate() {
    if (!mainCamera) return;
    const float steps = baseDistance > 0 ? std::floor(VectorFromCamera().Length() / baseDistance) : 0;
    Face(std::max(1 - scaleRate * (baseDistance * steps), minScale));
}

REGISTER_COMPONENT(PVEPlayerInfoRotation)
REGISTER_COMPONENT(PlayerInfoRotation)
REGISTER_COMPONENT(EmojiInfoRotation)

}  // namespace Quillory
