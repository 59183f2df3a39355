#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// What a camera is given: where it stands, and its vertical angle of view in degrees.
struct CameraView {
    Vector3 position;
    Quaternion rotation;
    float fieldOfView = 60;
};

/// A place from which a brain may film. Without targets it is where its object is, which a clip may move.
class VirtualCamera final : public Component {
public:
    int32_t priority = 10;
    float fieldOfView = 60;
    Ref<Transform> follow;
    /// Turns with the followed transform's yaw.
    Vector3 followOffset;
    /// Seconds in which it makes up all but a hundredth of its lag; 0 follows rigidly.
    float damping = 0;
    Ref<Transform> lookAt;
    /// In the world.
    Vector3 lookAtOffset;

    /// The enabled one of the highest priority; of equals, the one that was enabled last.
    static VirtualCamera* Highest();

    /// Moves its object after the targets, once a frame.
    CameraView View();

    FIELDS(VirtualCamera, priority, fieldOfView, follow, followOffset, damping, lookAt, lookAtOffset)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    std::optional<uint64_t> mViewedFrame;
};

}  // namespace Quillory
