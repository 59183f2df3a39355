#pragma once

#include "engine/content/FieldList.h"
#include "engine/math/Curve.h"

namespace Quillory {

/// An animation of the battle camera, stored as an asset. The curves are evaluated at the animation's progress, from 0
/// to 1.
struct CameraAnimationInfo {
    /// Asset path of an animation. "{0}" is replaced with the animation's name.
    static constexpr const char* kPath = "Data/CameraAnimationCurve/{0}";

    /// Playback speed; 1 is normal.
    float animTimer = 1;
    /// Whether the position curves also determine the camera's pitch, not only its distance.
    bool isLockRotation = false;
    Curve posX, posY, posZ;
    /// The field of view. Ignored if the curve has fewer than two keys.
    Curve fieldOfView;

    FIELDS(CameraAnimationInfo, animTimer, isLockRotation, posX, posY, posZ, fieldOfView)
};

}  // namespace Quillory
