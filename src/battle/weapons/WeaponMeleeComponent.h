#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The trigger of the local player's melee attack. Times are game times; 0 for none.
class WeaponMeleeComponent final : public IComponent {
public:
    /// Whether the weapon has struck, and its fire interval has not passed.
    bool isMeleeTriger = false;
    double lastTriger = 0;
    bool isCharge = false;
    float chargeValue = 0;
    /// When the button was pressed and let go. A press with both strikes once.
    double pressDown = 0;
    double pressUp = 0;
};

}  // namespace Quillory
