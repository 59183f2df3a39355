#include "render/cameras/URPCamera.h"

#include "engine/base/Runtime.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

struct CameraStack {
    Ref<Camera> base;
    std::vector<Ref<Camera>> overlays;
};

float OverlayDepth(const Ref<Camera>& camera) {
    const auto* overlay = camera->GetComponent<URPCamera>();
    return overlay ? overlay->m_CameraDepth : 0;
}

}  // namespace

Camera* URPCamera::BaseCamera() {
    return Runtime::State<CameraStack>().base.Get();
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
        if (all.base) all.base->stack = all.overlays;
        return;
    }
    camera->stack = all.overlays;
    if (Object().Tag() != Camera::kMainTag) {
        all.base = camera;
        Object().DontDestroyOnLoad();
    } else if (all.base) {
        all.base->SetEnabled(false);
    }
}

void URPCamera::OnDestroy() {
    CameraStack& all = Runtime::State<CameraStack>();
    if (!all.base) return;
    if (m_CameraRenderType == CameraRenderType::Base) return all.base->SetEnabled(true);
    const Camera* camera = GetComponent<Camera>();
    std::erase_if(all.overlays, [&](const Ref<Camera>& overlay) { return !overlay || overlay == camera; });
    all.base->stack = all.overlays;
}

REGISTER_COMPONENT(URPCamera)

}  // namespace Quillory
