#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Simulated input for the local player in auto battle.
class AIInputComponent final : public IComponent {
public:
    /// Simulated joystick position: `x` is sideways, `y` is forward. `z` is only used by `AIInputSystem::DoSkill`.
    Vector3 tmpDir;
    /// Simulated drag gesture that turns the view. Cleared once the view has turned.
    Vector2 aiTmpScreenVec;
    /// The enemy to keep away from. Set by the monster mode's aiming system.
    EntityRef nearestEnemy;
};

}  // namespace Quillory
