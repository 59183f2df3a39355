#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// State of the melee attack and its button. Times are game time; 0 if not set.
class WeaponMeleeComponent final : public IComponent {
public:
    /// Whether the weapon has struck and can't strike again yet.
    bool isMeleeTriger = false;
    double lastTriger = 0;
    bool isCharge = false;
    float chargeValue = 0;
    /// Times at which the button was pressed and released. Once both are set, the weapon strikes.
    double pressDown = 0;
    double pressUp = 0;
};

}  // namespace Quillory
