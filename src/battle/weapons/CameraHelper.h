#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// On the battle's camera: leads it after an actor.
class CameraHelper final : public Component {
public:
    /// What it turns about, seen from the actor.
    Vector3 cameraOffset;
    /// What a running animation of the camera adds.
    float cameraAnimDisOffset = 0;
    Vector3 cameraAnimPosOffset;
};

}  // namespace Quillory
