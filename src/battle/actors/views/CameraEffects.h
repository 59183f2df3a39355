#pragma once

#include "battle/effects/EffectCtrl.h"
#include "engine/render/Camera.h"
#include "engine/ui/graphics/RawImage.h"

namespace Quillory {

/// Keeps its object facing as the main camera does.
class FaceCamera final : public Component {
protected:
    void Update() override;

private:
    Ref<Camera> main;
};

/// Shows an effect on the screen: a camera draws it into the texture of an image.
class ScreenRTEffects final : public Component {
public:
    Ref<RawImage> destImage;
    Ref<EffectCtrl> effectCtrl;
    Ref<Camera> _camera;
    /// The size of the texture in pixels; without a size there is none.
    Vector2 size;
    std::shared_ptr<RenderTexture> renderTexture;

    FIELDS(ScreenRTEffects, destImage, effectCtrl, _camera, size)

    void PlayScreenEffects();

protected:
    void Awake() override;
    void Start() override;
};

}  // namespace Quillory
