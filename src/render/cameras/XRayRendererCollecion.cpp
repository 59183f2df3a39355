#include "render/cameras/XRayRendererCollecion.h"

#include "engine/base/Runtime.h"
#include "engine/render/Camera.h"
#include "engine/render/CommandList.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

struct XRayState {
    std::vector<Ref<Renderer>> renderers;
    bool enabled = false;
};

/// Draws the renderers in `RendererList` again, after all opaque objects. Uses the main camera. If there is none, uses
/// the camera on the same object as this component.
class XRayEffect final : public Component {
public:
    AssetRef<Material> m_Material;

    FIELDS(XRayEffect, m_Material)

protected:
    void Awake() override { m_camera = Camera::Main() ? Camera::Main() : GetComponent<Camera>(); }
    void OnDisable() override { RemoveCommands(); }

    /// Records the commands again in each frame, because the renderers and their visibility change.
    void Update() override {
        RemoveCommands();
        const auto& renderers = XRayRendererCollecion::RendererList();
        if (!XRayRendererCollecion::IsEnableXRay() || renderers.empty() || !m_camera || !m_Material) return;
        for (const Ref<Renderer>& renderer : renderers) {
            if (!renderer || !renderer->IsVisible()) continue;
            // Each submesh has its own material.
            const int subMeshes = std::max(1, static_cast<int>(renderer->materials.size()));
            for (int subMesh = 0; subMesh < subMeshes; ++subMesh)
                m_cb->DrawRenderer(*renderer, m_Material.Share(), subMesh);
        }
        m_camera->AddCommandList(m_cameraEvent, m_cb);
    }

private:
    static constexpr CameraEvent m_cameraEvent = CameraEvent::AfterOpaque;

    /// Removes the command list from the camera, and clears it.
    void RemoveCommands() {
        if (m_camera) m_camera->RemoveCommandList(m_cameraEvent, m_cb.get());
        m_cb->Clear();
    }

    Ref<Camera> m_camera;
    const std::shared_ptr<CommandList> m_cb = std::make_shared<CommandList>("XRay_Effect");
};

}  // namespace

bool& XRayRendererCollecion::IsEnableXRay() {
    return Runtime::State<XRayState>().enabled;
}

const std::vector<Ref<Renderer>>& XRayRendererCollecion::RendererList() {
    return Runtime::State<XRayState>().renderers;
}

void XRayRendererCollecion::AddToRenderList(Renderer* renderer) {
    RemoveFromRenderList(renderer);
    if (renderer) Runtime::State<XRayState>().renderers.emplace_back(renderer);
}

void XRayRendererCollecion::RemoveFromRenderList(const Renderer* renderer) {
    std::erase_if(Runtime::State<XRayState>().renderers,
                  [&](const Ref<Renderer>& listed) { return !listed || listed == renderer; });
}

REGISTER_COMPONENT(XRayRendererCollecion)
REGISTER_COMPONENT(XRayEffect)

}  // namespace Quillory
