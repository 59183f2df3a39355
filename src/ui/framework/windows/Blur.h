#pragma once

#include "engine/content/FieldList.h"
#include "engine/render/Camera.h"
#include "engine/ui/CanvasGroup.h"

namespace Quillory {

class Material;
class RenderTexture;

/// Attached to a raw image that covers the screen. Whenever enabled, takes a blurred snapshot of the scene behind the
/// windows.
class Blur final : public Component {
public:
    /// The screen size is divided by this number to get the snapshot's size.
    int downSample = 1;
    /// Number of blur passes.
    int iteration = 1;
    /// Canvas group that is hidden while the snapshot is taken.
    Ref<CanvasGroup> canvasGroup;

    FIELDS(Blur, downSample, iteration, canvasGroup)

    /// The camera that took the last snapshot.
    Camera* BaseCamera() const { return baseCamera.Get(); }

private:
    void Awake() override;
    /// Takes the snapshot again. The one from `OnEnable`, which avoids a white image at first, may lack objects that
    /// were created together with the window.
    void Start() override {
        mStarted = true;
        Refresh();
    }
    void OnEnable() override { Refresh(); }
    void OnDisable() override;
    void Refresh();
    void Snapshot(Camera& camera);

    bool mStarted = false;
    int mScreenx = 0, mScreeny = 0;
    std::shared_ptr<Material> material;
    Ref<Camera> baseCamera;
    std::shared_ptr<RenderTexture> rt, rt2;
};

}  // namespace Quillory
