#pragma once

#include "engine/content/FieldList.h"
#include "engine/render/Camera.h"
#include "engine/ui/CanvasGroup.h"

namespace Quillory {

class Material;
class RenderTexture;

/// On a raw image that fills the screen: a blurred snapshot of what lies behind, taken whenever it is switched on.
class Blur final : public Component {
public:
    /// What the screen's size is divided by, and how often the picture is blurred.
    int downSample = 1;
    int iteration = 1;
    /// A group that is kept out of the snapshot.
    Ref<CanvasGroup> canvasGroup;

    FIELDS(Blur, downSample, iteration, canvasGroup)

    /// The camera of the last snapshot.
    Camera* BaseCamera() const { return baseCamera.Get(); }

private:
    void Awake() override;
    /// Once more: what was made together with the window has its place and its pose only now. The first snapshot is for
    /// the frame until then, in which the image would be white.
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
