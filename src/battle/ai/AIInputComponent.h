#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// The stick and the view drag of the tree that plays for the local player.
class AIInputComponent final : public IComponent {
public:
    Vector2 tmpDir;
    /// Cleared when it has turned the view.
    Vector2 aiTmpScreenVec;
};

}  // namespace Quillory
