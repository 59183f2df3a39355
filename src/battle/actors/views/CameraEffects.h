#pragma once

#include "battle/effects/EffectCtrl.h"
#include "engine/render/Camera.h"
#include "engine/ui/graphics/RawImage.h"

namespace Quillory {

/// Keeps its object facing in the same direction as the main camera.
class FaceCamera final : public Component {
protected:
    void Update() override;

private:
    Ref<Camera> main;
};

/// Shows an effect as part of the UI. A camera renders the effect to a texture, which the image `destImage` displays.
class ScreenRTEffects final : public Component {
public:
    Ref<RawImage> destImage;
    Ref<EffectCtrl> effectCtrl;
    Ref<Camera> _camera;
    /// Size of the texture in pixels. If the size is 0, no texture is created.
    Vector2 size;
    std::shared_ptr<RenderTexture> renderTexture;

    FIELDS(ScreenRTEffects, destImage, effectCtrl, _camera, size)

    void PlayScreenEffects();

protected:
    void Awake() override;
    void Start() override;
};

}  // namespace Quillory
