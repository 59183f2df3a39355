#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// On an actor that moves with a flock.
class AIBoidsAgentComponent final : public IComponent {
public:
    bool isDisableAILogic = false;

    /// Its x and z.
    Vector2 Destination() const;
};

}  // namespace Quillory
