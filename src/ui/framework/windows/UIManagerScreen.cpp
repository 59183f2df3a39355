#include "assets/AssetsManager.h"
#include "core/managers/GlobalConst.h"
#include "core/managers/Manager.h"
#include "core/util/StoredStrings.h"
#include "engine/application/Screen.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/content/Resources.h"
#include "engine/files/Folders.h"
#include "engine/render/Graphics.h"
#include "engine/render/Light.h"
#include "engine/scene/Layers.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/ui/graphics/VideoPlayer.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/visibility/Visibility.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"

namespace Quillory {

namespace {

/// Fallback if the game doesn't have its own resource "UIRoot".
constexpr std::string_view kBuiltInRoot = R"({
  "name": "UIRoot", "layer": "UI", "rect": "fill",
  "Canvas": {"camera": "UICamera"}, "CanvasScaler": {"referenceResolution": [1920, 1080]}, "GraphicRaycaster": {},
  "children": [
    {"name": "UICamera", "tag": "StageCamera", "position": [0, 0, -100],
     "Camera": {"orthographic": true, "clear": "depth", "renderType": "overlay", "cullingMask": 0, "depth": 1}},
    {"name": "RaycastMask", "rect": "fill", "Canvas": {"overrideSorting": true, "sortingOrder": 30000},
     "GraphicRaycaster": {}, "TouchCatcher": {}, "CanvasGroup": {"blocksRaycasts": false}}
  ]})";

struct SharedScreen {
    Ref<Canvas> RootCanvas;
    Ref<Camera> _uiCamera, lobbyCamera;
};

/// The position, size and opacity that the player has chosen for a button. Despite their names, these aren't defaults.
struct ButtonInfo {
    Vector3 defaultPos;
    float defaultSize = 0;
    float defaultAlpha = 0;
    /// Path of the button within the window.
    std::string buttonPath;
    std::string windowName;

    FIELDS(ButtonInfo, defaultPos, defaultSize, defaultAlpha, buttonPath, windowName)
};

struct ButtonInfos {
    std::vector<ButtonInfo> buttonInfos;

    FIELDS(ButtonInfos, buttonInfos)
};

/// Reads the button layout that the player has saved. Returns an empty layout if the file is missing or malformed.
ButtonInfos ReadSavedButtons() {
    std::string error;
    const auto text = FileDataManager::sharedInstance().ReadFile(Folders::PersistentData(), "SettingTemplate", "json");
    const std::optional<Json> json = text ? Json::Parse(*text, error) : std::nullopt;
    ButtonInfos saved;
    std::vector<std::string> ignored;
    FieldContext context{.errors = &ignored};
    if (json) ButtonInfos::Fields().Read(*json, &saved, context);
    return saved;
}

/// Returns the resolution of videos, relative to that of the screen.
float _getScaleByQuality() {
    switch (Runtime::State<GlobalConst>().CurQuality) {
        case QualityEnum::ULTRA: return 1;
        case QualityEnum::HIGH: return 0.8f;
        default: return 0.5f;
    }
}

SceneObject& MakeUIRoot() {
    const auto customRoot = Resources::LoadTemplate("UIRoot");
    SceneObject& root = (customRoot ? customRoot : ObjectTemplate::Parse(kBuiltInRoot, "UIRoot"))->Instantiate();
    root.SetName("UIRoot");
    if (!customRoot) root.GetComponentInChildren<Camera>()->cullingMask = 1u << root.Layer();
    return root;
}

}  // namespace

// Finds the parent of all windows in the scene, or creates it, and stores its canvas and camera.
void UIManager::SetUpRoot() {
    SceneObject* found = SceneObject::Find("UIRoot");
    SceneObject& root = found ? *found : MakeUIRoot();
    _root = &root.GetTransform();
    _root->SetParent(&GetTransform(), /*keepWorld=*/false);

    // While the mask is active, it covers all windows, and blocks their input.
    const Transform* mask = _root->Find("RaycastMask");
    _maskRaycast = mask ? mask->Object().GetComponent<CanvasGroup>() : nullptr;

    auto& shared = Runtime::State<SharedScreen>();
    shared.RootCanvas = root.GetComponent<Canvas>();
    shared._uiCamera = shared.RootCanvas ? shared.RootCanvas->WorldCamera() : nullptr;
    if (shared._uiCamera) Runtime::State<UIServices>().setUpCamera(*shared._uiCamera);
}

Canvas* UIManager::RootCanvas() {
    return Runtime::State<SharedScreen>().RootCanvas.Get();
}

Camera* UIManager::UICamera() {
    return Runtime::State<SharedScreen>()._uiCamera.Get();
}

Camera* UIManager::LobbyCamera() {
    Ref<Camera>& camera = Runtime::State<SharedScreen>().lobbyCamera;
    if (camera) return camera.Get();
    if (const SceneObject* object = SceneObject::Find("lobbyCamera")) camera = object->GetComponent<Camera>();
    return camera.Get();
}

void UIManager::ActiveMask(bool enable) {
    if (_maskRaycast) _maskRaycast->SetBlocksRaycasts(enable);
}

void UIManager::SetRenderMode(bool flag) {
    if (!UICamera() || !RootCanvas()) return;
    RootCanvas()->SetRenderMode(flag ? RenderMode::Camera : RenderMode::Overlay);
    UICamera()->renderType = flag ? CameraRenderType::Base : CameraRenderType::Overlay;
}

void UIManager::EnableLight(bool enable) {
    if (_light) _light->SetEnabled(enable);
}

void UIManager::Refresh() {
    // In an overlay canvas, one world unit is one pixel. Use the same scale for the UI camera, so that it converts
    // coordinates correctly in both render modes.
    if (Camera* camera = UICamera()) camera->orthographicSize = float(Screen::Height()) / 2;
    if (Screen::SafeArea() != LastSafeArea) ApplySafeArea(Screen::SafeArea());
}

void UIManager::ApplySafeArea(const Rect& area) {
    LastSafeArea = area;
    for (const auto& window : _lists) FitToSafeArea(*window, area);
}

void UIManager::FitToSafeArea(const Window& window, const Rect& area) const {
    auto* rect = window.gameObject() ? window.gameObject()->GetComponent<RectTransform>() : nullptr;
    if (!rect || window.wndProf.renderOutsideSafeArea) return;
    const auto width = float(Screen::Width());
    rect->SetAnchors({area.x / width, 0}, {(area.x + area.width) / width, 1});
}

void UIManager::SetWindowUserDefinedButton(Window& window) {
    if (!window.gameObject()) return;
    for (const ButtonInfo& saved : ReadSavedButtons().buttonInfos) {
        if (saved.windowName != window.GetName() || saved.buttonPath.empty()) continue;
        Transform* button = window.gameObject()->GetTransform().Find(saved.buttonPath);
        if (!button) continue;
        SetShownPosition(button->Object(), saved.defaultPos);
        button->SetLocalScale(Vector3::One() * saved.defaultSize);
        if (auto* group = button->Object().GetComponent<CanvasGroup>()) group->SetAlpha(saved.defaultAlpha);
    }
}

// Prepares the video player, if the scene has one. It stays hidden until `PlayVideo` is called.
void UIManager::SetUpVideo() {
    if (_CGPLayer) return;
    const Transform* child = GetTransform().Find("VideoPlayer");
    auto* assets = Manager::Get<AssetsManager>();
    if (!child || !assets) return;
    _CGPLayer = child->Object().GetComponent<VideoPlayer>();
    if (!_CGPLayer) return;

    _CGPLayer->isLooping = true;
    _CGPLayer->playOnAwake = false;
    _CGPLayer->playbackSpeed = 1;

    // The player draws into this texture, which windows can show with `CGTexture`.
    const float scale = _getScaleByQuality();
    _CGRTHandle = assets->AllocRTHandle(scale, scale, GraphicsFormat::R8G8B8A8_UNorm);
    if (_CGRTHandle) _CGPLayer->targetTexture = _CGRTHandle->Share();
    child->Object().SetActive(false);
}

void UIManager::ReleaseVideo() {
    if (!_CGPLayer || !_CGRTHandle) return;
    if (auto* assets = Manager::Get<AssetsManager>()) assets->ReleaseRTHandle(_CGRTHandle);
    _CGPLayer->targetTexture = nullptr;
    _CGRTHandle = nullptr;
    _CGPLayer = nullptr;
}

void UIManager::PlayVideo(const std::string& path, const std::string& imgPath) {
    if (!_CGPLayer) return;
    if (!imgPath.empty() && !_CGPLayer->IsPlaying() && _CGPLayer->targetTexture) {
        if (auto picture = AssetPaths::Load<Texture>(imgPath)) Graphics::Blit(picture, _CGPLayer->targetTexture);
    }
    _CGPLayer->Object().SetActive(true);
    _CGPLayer->url = Folders::StreamingAssets() + "/" + path;
    _CGPLayer->Play();
}

void UIManager::StopVideo() {
    if (!_CGPLayer) return;
    _CGPLayer->Stop();
    _CGPLayer->Object().SetActive(false);
}

void UIManager::CGTexture(SceneObject* object) {
    auto* image = object && _CGPLayer ? object->GetComponent<RawImage>() : nullptr;
    if (image) image->SetTexture(_CGPLayer->targetTexture);
}

}  // namespace Quillory
