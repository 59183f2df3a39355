#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Of a weapon that is charged before it fires.
class WeaponChargeComponent final : public IComponent {
public:
    /// Seconds; 0 for a weapon that does not charge.
    float GetChargeTime() const { return chargeTime; }
    void SetChargeTime(float seconds) { chargeTime = seconds; }

private:
    float chargeTime = 0;
};

}  // namespace Quillory
