#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The trigger of the local player's melee attack. Times are game times; 0 for none.
class WeaponMeleeComponent final : public IComponent {
public:
    bool isMeleeTriger = false;
    bool isCharge = false;
    float lastTriger = 0;
    float chargeValue = 0;
    float pressDown = 0;
    float pressUp = 0;
};

}  // namespace Quillory
