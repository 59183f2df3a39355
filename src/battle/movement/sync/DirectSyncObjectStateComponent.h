#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Attached to an object whose exact pose this client sends, such as the ball. Contains the last pose that was sent.
class DirectSyncObjectStateComponent final : public IComponent {
public:
    Vector3 Pos, RotEuler;
    float fLastSyncTimeStamp = 0;
    /// Whether a pose was already sent, so that the next message can contain just the difference.
    bool DeltaCompress = false;
};

}  // namespace Quillory
