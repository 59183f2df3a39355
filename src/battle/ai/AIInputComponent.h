#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Simulated input for the local player in auto battle.
class AIInputComponent final : public IComponent {
public:
    /// Position of the stick: sideways in `x`, forward in `y`. Only `AIInputSystem::DoSkill` reads `z`.
    Vector3 tmpDir;
    /// Simulated drag that turns the view. Cleared once the view has turned.
    Vector2 aiTmpScreenVec;
    /// The enemy to keep away from. Set by the monster mode's aiming system.
    EntityRef nearestEnemy;
};

}  // namespace Quillory
