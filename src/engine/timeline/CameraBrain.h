#pragma once

#include "engine/timeline/VirtualCamera.h"

namespace Quillory {

/// Controls the camera on the same object. Shows the shot that a timeline has set or, without a shot, the virtual
/// camera with the highest priority.
class CameraBrain final : public Component {
public:
    struct Shot {
        const Component* director = nullptr;
        /// The shot blends from one camera to the other. If `from` is null, it blends from the view that was shown
        /// before.
        Ref<VirtualCamera> from, to;
        float weight = 1;
    };

    /// Duration of the blend to another virtual camera, in seconds. Also applies at the end of a shot.
    float blendTime = 0.5f;

    /// Returns the enabled `CameraBrain`; if there are several, the one that was enabled last. Null if there is none.
    static CameraBrain* Current();

    /// The shot applies until another one is set, or until the director that set it calls `EndShot`.
    void SetShot(const Shot& shot) { mShot = shot; }
    void EndShot(const Component& director);
    /// Returns the active virtual camera. During a blend, this is the camera at the end of the blend.
    VirtualCamera* ActiveCamera() const { return mActiveCamera.Get(); }

    FIELDS(CameraBrain, blendTime)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Step();
    CameraView CurrentView() const;
    void Show(const CameraView& view);

    /// The shot that a timeline has set. Without one, `to` is null.
    Shot mShot;
    Ref<VirtualCamera> mActiveCamera;
    /// The view from which `mBlend` blends to `mActiveCamera`.
    CameraView mBlendStart;
    /// Progress of the blend, from 0 to 1. Not used during a shot, for which the timeline sets `Shot::weight`.
    float mBlend = 1;
    /// Whether any view has been shown since this component was enabled. The first view is shown without blending.
    bool mHasShownView = false;
    /// The camera's original field of view, which is restored when this component is disabled.
    float mOriginalFieldOfView = 0;
};

}  // namespace Quillory
