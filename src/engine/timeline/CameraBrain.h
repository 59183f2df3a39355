#pragma once

#include "engine/timeline/VirtualCamera.h"

namespace Quillory {

/// While it is enabled, it moves its object and the camera on it to a timeline's shot, or else to the highest virtual
/// camera. With neither it moves nothing.
class CameraBrain final : public Component {
public:
    struct Shot {
        const Component* director = nullptr;
        /// Without `from` it blends from what was shown when it began.
        Ref<VirtualCamera> from, to;
        float weight = 1;
    };

    /// Seconds that a change of the highest virtual camera takes, and the way back from a shot.
    float blendTime = 0.5f;

    /// Of those that are enabled, the one that was enabled last.
    static CameraBrain* Current();

    /// It holds until the next shot, or until its director ends it.
    void SetShot(const Shot& shot) { mShot = shot; }
    void EndShot(const Component& director);
    /// The one that it shows, or blends to.
    VirtualCamera* Live() const { return mLive.Get(); }

    FIELDS(CameraBrain, blendTime)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Step();
    CameraView Shown() const;
    void Show(const CameraView& view);

    Shot mShot;
    Ref<VirtualCamera> mLive;
    /// What was shown when the live camera changed.
    CameraView mBefore;
    float mBlend = 1;
    /// It has shown something since it was enabled; the first view is a cut.
    bool mShows = false;
    /// The camera gets it back when the brain is switched off.
    float mOwnFieldOfView = 0;
};

}  // namespace Quillory
