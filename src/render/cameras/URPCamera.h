#pragma once

#include "engine/render/Camera.h"

namespace Quillory {

/// Adds the camera on the same object to the camera stack. Overlay cameras are drawn on top of the current base camera.
class URPCamera final : public Component {
public:
    CameraRenderType m_CameraRenderType = CameraRenderType::Overlay;
    /// Position in the stack. Overlays with a higher value are drawn later.
    float m_CameraDepth = 0;

    /// Returns the base camera that persists across scenes, or null. It is disabled while a battle uses its own camera.
    static Camera* BaseCamera();

    /// Adds the camera to the stack. A base camera with the tag `Camera::kMainTag` belongs to a battle's scene; any
    /// other base camera becomes the one that persists across scenes.
    void OnStart(CameraRenderType renderType);

    FIELDS(URPCamera, m_CameraRenderType, m_CameraDepth)

protected:
    void Awake() override;
    void OnDestroy() override;
};

}  // namespace Quillory
