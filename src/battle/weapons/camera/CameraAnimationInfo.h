#pragma once

#include "engine/content/FieldList.h"
#include "engine/math/Curve.h"

namespace Quillory {

/// The asset of one move of the battle's camera. Its curves are read at the progress, 0 to 1.
struct CameraAnimationInfo {
    /// The asset path of a move, with its name for "{0}".
    static constexpr const char* kPath = "Data/CameraAnimationCurve/{0}";

    /// A factor of the progress.
    float animTimer = 1;
    /// Whether the place sets the camera's pitch too, not only its distance.
    bool isLockRotation = false;
    Curve posX, posY, posZ;
    /// The field of view, which counts with more than one key.
    Curve fieldOfView;

    FIELDS(CameraAnimationInfo, animTimer, isLockRotation, posX, posY, posZ, fieldOfView)
};

}  // namespace Quillory
