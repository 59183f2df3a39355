#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Position and rotation of a camera, and its vertical field of view in degrees.
struct CameraView {
    Vector3 position;
    Quaternion rotation;
    float fieldOfView = 60;
};

/// A view that a `CameraBrain` can show. Without `follow` and `lookAt`, it has the position and rotation of its object,
/// which a timeline may animate.
class VirtualCamera final : public Component {
public:
    int32_t priority = 10;
    float fieldOfView = 60;
    Ref<Transform> follow;
    /// Offset from `follow`, rotated by the yaw of `follow`.
    Vector3 followOffset;
    /// Time it takes to reduce the camera's lag behind `follow` by 99 %, in seconds; 0 for no lag.
    float damping = 0;
    Ref<Transform> lookAt;
    /// Offset from `lookAt`, in world space.
    Vector3 lookAtOffset;

    /// Returns the enabled camera with the highest priority; among equals, the one that was enabled last.
    static VirtualCamera* Highest();

    /// Returns the current view. The first call in each frame also moves the camera's object to follow its targets.
    CameraView View();

    FIELDS(VirtualCamera, priority, fieldOfView, follow, followOffset, damping, lookAt, lookAtOffset)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    std::optional<uint64_t> mViewedFrame;
};

}  // namespace Quillory
