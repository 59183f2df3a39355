#pragma once

#include "engine/render/Camera.h"
#include "engine/render/CommandList.h"

namespace Quillory {

/// Lets the main camera draw into targets of its own, and gives all shaders its depth as "_LastDepthTexture".
class CustomDepthTexture final : public Component {
public:
    /// The main camera draws into the targets from now until this component is switched off.
    void SetCameraTargets();
    /// At first they are on: the engine scales and smooths the picture on its way to the screen, and adds the bloom.
    /// Without them it comes there as it was drawn.
    void OnImageEffectsChanged(bool bEnable);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    /// The targets follow the size of the picture.
    void LateUpdate() override;

private:
    Ref<Camera> Camera_;
    std::shared_ptr<RenderTexture> depthRT, colorRT, depthTex;
    const std::shared_ptr<CommandList> _cbDepth = std::make_shared<CommandList>("CommandBuffer_DepthBuffer");
    const std::shared_ptr<CommandList> _cbColor = std::make_shared<CommandList>("MainColor Blit");
};

}  // namespace Quillory
