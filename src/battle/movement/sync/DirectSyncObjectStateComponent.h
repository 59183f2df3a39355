#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// On an object whose pose this client sends as it is, such as the ball: what the last message said.
class DirectSyncObjectStateComponent final : public IComponent {
public:
    Vector3 Pos, RotEuler;
    float fLastSyncTimeStamp = 0;
    /// Whether there was a message, so that the next may tell differences.
    bool DeltaCompress = false;
};

}  // namespace Quillory
