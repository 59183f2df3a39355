#pragma once

#include "engine/content/FieldList.h"
#include "engine/render/Camera.h"
#include "engine/ui/CanvasGroup.h"

namespace Quillory {

class Material;
class RenderTexture;

/// Attached to a raw image that covers the screen. Each time it is enabled, takes a blurred snapshot of the scene
/// behind the windows.
class Blur final : public Component {
public:
    /// The snapshot's size is the screen's size divided by `downSample`.
    int downSample = 1;
    /// How many times the snapshot is blurred.
    int iteration = 1;
    /// A group that is hidden while the snapshot is taken.
    Ref<CanvasGroup> canvasGroup;

    FIELDS(Blur, downSample, iteration, canvasGroup)

    /// The camera that took the last snapshot.
    Camera* BaseCamera() const { return baseCamera.Get(); }

private:
    void Awake() override;
    /// Takes the snapshot again, because objects that were created together with the window are only in place now. The
    /// first snapshot, from `OnEnable`, is shown until then instead of a white image.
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
