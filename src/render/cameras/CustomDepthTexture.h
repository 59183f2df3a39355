#pragma once

#include "engine/render/Camera.h"
#include "engine/render/CommandList.h"

namespace Quillory {

/// Makes the main camera render into textures. All shaders can read the camera's depth from "_LastDepthTexture".
class CustomDepthTexture final : public Component {
public:
    /// Makes the main camera render into the textures until this component is disabled.
    void SetCameraTargets();
    /// Turns image effects on or off; they are on by default. When on, the engine scales and smooths the image, and
    /// adds bloom. When off, the image is copied to the screen as rendered.
    void OnImageEffectsChanged(bool bEnable);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    /// Resizes the textures if the scene resolution has changed.
    void LateUpdate() override;

private:
    Ref<Camera> Camera_;
    std::shared_ptr<RenderTexture> depthRT, colorRT, depthTex;
    const std::shared_ptr<CommandList> _cbDepth = std::make_shared<CommandList>("CommandBuffer_DepthBuffer");
    const std::shared_ptr<CommandList> _cbColor = std::make_shared<CommandList>("MainColor Blit");
};

}  // namespace Quillory
