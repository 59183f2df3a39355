#pragma once

#include "engine/render/Camera.h"

namespace Quillory {

/// Joins the camera on its object to the stack: overlays are drawn on top of whichever base camera is in use.
class URPCamera final : public Component {
public:
    CameraRenderType m_CameraRenderType = CameraRenderType::Overlay;
    /// The place in the stack: overlays with a higher one are drawn later.
    float m_CameraDepth = 0;

    /// The camera that stays from scene to scene, and rests while a battle's camera is there; none before it is made.
    static Camera* BaseCamera();

    void OnStart(CameraRenderType renderType);

    FIELDS(URPCamera, m_CameraRenderType, m_CameraDepth)

protected:
    void Awake() override;
    void OnDestroy() override;
};

}  // namespace Quillory
