#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// The stick and the view drag of the tree that plays for the local player.
class AIInputComponent final : public IComponent {
public:
    /// The stick reads x and y.
    Vector3 tmpDir;
    /// Cleared when it has turned the view.
    Vector2 aiTmpScreenVec;
    /// Whom he keeps away from; the aiming of the monster mode tells.
    EntityRef nearestEnemy;
};

}  // namespace Quillory
