#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Looks along its object's forward. Headless it still answers where things would stand on the screen.
class Camera final : public Component {
public:
    float fieldOfView = 60;
    float nearPlane = 0.3f;
    float farPlane = 1000;
    uint32_t cullingMask = ~0u;
    /// Cameras with a higher depth are drawn later; the lowest is the main one.
    float depth = 0;

    FIELDS(Camera, fieldOfView, nearPlane, farPlane, cullingMask, depth)

    /// None while no camera is active.
    static Camera* Main();

    /// Pixels from the lower left corner, and the metres in front of the camera (negative behind it).
    Vector3 WorldToScreenPoint(const Vector3& point) const;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Quillory
