/*
 * Keeps an object parallel to the main camera's view, and routes another camera's picture into a
 * UI image: Awake creates the texture, Start makes it the camera's target, and PlayScreenEffects
 * hands it to the image.
 */
#include "battle/actors/views/CameraEffects.h"

#include "engine/render/materials/RenderTexture.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Transform.h"

namespace Quillory {

void FaceCamera::Update() {
    if (!main) main = Camera::Main();
    if (main) GetTransform().SetForward(main->GetTransform().Forward());
}

void ScreenRTEffects::Awake() {
    if (size.x >= 1 && size.y >= 1) renderTexture = std::make_shared<RenderTexture>(ToInt(size.x), ToInt(size.y), 16);
}

void ScreenRTEffects::Start() {
    if (renderTexture && _camera) _camera->target = renderTexture;
}

void ScreenRTEffects::PlayScreenEffects() {
    if (effectCtrl) effectCtrl->Play();
    // Compares first, so playing the effect again doesn't assign the same texture twice.
    if (destImage && destImage->MainTexture() != renderTexture.get()) destImage->SetTexture(renderTexture);
}

REGISTER_COMPONENT(FaceCamera)
REGISTER_COMPONENT(ScreenRTEffects)

}  // namespace Quillory
