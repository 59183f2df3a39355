#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"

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

    void InitAgentComponent(GameEntity& entity);
    /// If it has a path, this becomes its only point and its destination.
    void HeadStraightFor(const Vector3& position);
};

}  // namespace Quillory
