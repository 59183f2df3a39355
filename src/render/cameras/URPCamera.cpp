#include "render/cameras/URPCamera.h"

#include "engine/base/Runtime.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

struct CameraStack {
    /// See `URPCamera::BaseCamera`.
    Ref<Camera> persistentCamera;
    /// Overlay cameras, in the order in which they are drawn.
    std::vector<Ref<Camera>> overlays;
};

float OverlayDepth(const Ref<Camera>& camera) {
    const auto* overlay = camera->GetComponent<URPCamera>();
    return overlay ? overlay->m_CameraDepth : 0;
}

}  // namespace

Camera* URPCamera::BaseCamera() {
    return Runtime::State<CameraStack>().persistentCamera.Get();
}

void URPCamera::Awake() {
    if (m_CameraRenderType == CameraRenderType::Base) OnStart(m_CameraRenderType);
}

void URPCamera::OnStart(CameraRenderType renderType) {
    m_CameraRenderType = renderType;
    Camera* camera = GetComponent<Camera>();
    if (!camera) return;
    camera->renderType = renderType;

    CameraStack& all = Runtime::State<CameraStack>();
    std::erase_if(all.overlays, [&](const Ref<Camera>& overlay) { return !overlay || overlay == camera; });
    if (renderType == CameraRenderType::Overlay) {
        all.overlays.push_back(camera);
        std::ranges::stable_sort(all.overlays, {}, &OverlayDepth);
        if (all.persistentCamera) all.persistentCamera->stack = all.overlays;
        return;
    }

    // Overlays that start later are only added to the persistent camera.
    camera->stack = all.overlays;
    const bool isBattleCamera = Object().Tag() == Camera::kMainTag;
    if (!isBattleCamera) {
        all.persistentCamera = camera;
        Object().DontDestroyOnLoad();
    } else if (all.persistentCamera) {
        // The battle's own main camera replaces the persistent one, until `OnDestroy`.
        all.persistentCamera->SetEnabled(false);
    }
}

// Removes an overlay from the stack or, if this was the camera of a battle, returns to the persistent one.
void URPCamera::OnDestroy() {
    CameraStack& all = Runtime::State<CameraStack>();
    if (!all.persistentCamera) return;
    if (m_CameraRenderType == CameraRenderType::Base) {
        // This is a battle's camera, which is destroyed with its scene. Use the persistent camera again.
        all.persistentCamera->SetEnabled(true);
        return;
    }
    const Camera* camera = GetComponent<Camera>();
    std::erase_if(all.overlays, [&](const Ref<Camera>& overlay) { return !overlay || overlay == camera; });
    all.persistentCamera->stack = all.overlays;
}

REGISTER_COMPONENT(URPCamera)

}  // namespace Quillory
