#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Simulated input for the local player in auto battle.
class AIInputComponent final : public IComponent {
public:
    /// Simulated joystick position: `x` is sideways, `y` is forward. If `z` is at least 1, `AIInputSystem::DoSkill`
    /// makes the player jump.
    Vector3 tmpDir;
    /// Simulated drag gesture on the screen, which turns the player's view. Cleared once the view has turned.
    Vector2 aiTmpScreenVec;
    /// The enemy from which the player should keep away. Set by `PVEScreenAimingV2System` in the monster mode.
    EntityRef nearestEnemy;
};

}  // namespace Quillory
