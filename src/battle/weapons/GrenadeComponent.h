#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// A grenade that was thrown.
class GrenadeComponent final : public IComponent {
public:
    /// It has landed, and it has hit an enemy.
    bool firstCrash = false, playerCrash = false;
};

}  // namespace Quillory
