#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Attached to an actor while it turns towards a direction.
class SmoothRotateComponent final : public IComponent {
public:
    Vector3 DstFwd = Vector3::One();
    /// `CurrentRotate`: degrees turned in the last frame. `RotatePerFrame`: maximum turn in a frame of
    /// `TimeManager::kReferenceFrame` seconds, in degrees.
    float CurrentRotate = 0;
    int32_t RotatePerFrame = 0;
};

}  // namespace Quillory
