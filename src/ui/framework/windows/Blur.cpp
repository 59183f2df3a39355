#include "ui/framework/windows/Blur.h"

#include "core/managers/GlobalConst.h"
#include "core/managers/Manager.h"
#include "engine/application/Screen.h"
#include "engine/render/Graphics.h"
#include "engine/render/materials/RenderTexture.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/graphics/RawImage.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/stages/StageManager.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

namespace {

Camera* CameraBehindWindows(const std::string& stage) {
    const auto& constants = Runtime::State<GlobalConst>();
    const auto* windows = Manager::Get<UIManager>();
    const bool gameOver = windows && windows->ContainWindow("NewGameOverWindow");
    if (stage == constants.BattleStage.StageName && !gameOver) return Camera::Main();
    if (stage == constants.LobbyStage.StageName) {
        if (Camera* base = Runtime::State<UIServices>().persistentBaseCamera.CallOr(nullptr)) return base;
    }
    const SceneObject* cameraObject = SceneObject::FindWithTag("StageCamera");
    Camera* camera = cameraObject ? cameraObject->GetComponent<Camera>() : nullptr;
    if (!camera || camera->renderType != CameraRenderType::Overlay) return camera;
    // Only use the overlay camera if it draws the windows. Otherwise, it renders nothing, so the snapshot would be
    // black.
    return std::ranges::count(Canvas::Roots(), camera, &Canvas::EventCamera) > 0 ? camera : Camera::Main();
}

}  // namespace

void Blur::Awake() {
    mScreenx = Screen::Width();
    mScreeny = Screen::Height();
    if (const auto shared = AssetPaths::Load<Material>("Material/GaussianBlur")) {
        material = std::make_shared<Material>(*shared);
    }
}

void Blur::Refresh() {
    const auto* stages = Manager::Get<StageManager>();
    if (!stages || !material) {
        Object().SetActive(false);
        return Debug::LogWarning("stageManager == null || material == null");
    }
    auto& image = need(GetComponent<RawImage>(), "raw image of a blur");
    image.SetEnabled(false);
    baseCamera = CameraBehindWindows(stages->GetCurrentStageName());
    // Try again in `Start`, because the camera may be created later in the same frame.
    if (!baseCamera && !mStarted) return;
    if (!baseCamera) return Object().SetActive(false);
    if (canvasGroup) canvasGroup->SetAlpha(0);
    Snapshot(*baseCamera);
    image.SetTexture(rt);
    image.SetEnabled(true);
    if (canvasGroup) canvasGroup->SetAlpha(1);
}

void Blur::Snapshot(Camera& camera) {
    const int divisor = std::max(downSample, 1);
    const int width = std::max(mScreenx / divisor, 1), height = std::max(mScreeny / divisor, 1);
    if (!rt) rt = RenderTexture::GetTemporary(width, height, 16);
    if (!rt2) rt2 = RenderTexture::GetTemporary(width, height, 16);

    const CameraRenderType type = std::exchange(camera.renderType, CameraRenderType::Base);
    camera.target = rt;
    camera.Render();
    camera.target = nullptr;
    camera.renderType = type;

    for (int i = 0; i < iteration; ++i) {
        Graphics::Blit(rt, rt2, material, 0);
        Graphics::Blit(rt2, rt, material, 1);
    }
}

void Blur::OnDisable() {
    for (auto* texture : {&rt, &rt2}) {
        if (*texture) RenderTexture::ReleaseTemporary(std::exchange(*texture, nullptr).get());
    }
}

REGISTER_COMPONENT(Blur)

}  // namespace Quillory
