#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// The stick and the view drag of the tree that plays for the local player.
class AIInputComponent final : public IComponent {
public:
    /// The direction of the stick, in x and y.
    Vector3 tmpDir;
    /// The drag of the view, cleared when it has turned that.
    Vector2 aiTmpScreenVec;
    /// The enemy whom the player keeps away from; the aiming of the monster mode tells.
    EntityRef nearestEnemy;
};

}  // namespace Quillory
