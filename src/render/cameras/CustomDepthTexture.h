#pragma once

#include "engine/render/Camera.h"
#include "engine/render/CommandList.h"

namespace Quillory {

/// Makes the main camera render into its own textures. All shaders can read its depth from "_LastDepthTexture".
class CustomDepthTexture final : public Component {
public:
    /// Makes the main camera render into these textures until this component is disabled.
    void SetCameraTargets();
    /// Turns image effects on or off; they are on by default. With them, the engine scales and smooths the image, and
    /// adds the bloom. Without them, the image is copied to the screen as it was rendered.
    void OnImageEffectsChanged(bool bEnable);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    /// Adapts the textures to the resolution of the scene.
    void LateUpdate() override;

private:
    Ref<Camera> Camera_;
    std::shared_ptr<RenderTexture> depthRT, colorRT, depthTex;
    const std::shared_ptr<CommandList> _cbDepth = std::make_shared<CommandList>("CommandBuffer_DepthBuffer");
    const std::shared_ptr<CommandList> _cbColor = std::make_shared<CommandList>("MainColor Blit");
};

}  // namespace Quillory
