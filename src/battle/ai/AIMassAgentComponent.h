#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// How a monster of a crowd moves.
struct MassAgent {
    /// Metres a second.
    float speed = 0;
};

/// On a monster that moves with a crowd.
class AIMassAgentComponent final : public IComponent {
public:
    MassAgent massAgent;
    bool isDisableAILogic = false;
};

}  // namespace Quillory
