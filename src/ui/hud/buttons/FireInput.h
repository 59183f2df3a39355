#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Translates presses of a fire button or fire stick into flags on the weapon. The weapon system then fires the shots.
class FireInput {
public:
    /// The stick differs from the button in three ways: it works even if the weapon is disabled, it only starts a
    /// charge after the interval between shots, and its charged shots count as manual fire.
    enum class Kind { Button, Stick };

    explicit FireInput(Kind kind) : mIsStick(kind == Kind::Stick) {}

    /// Called when the player presses the control. Fires the weapon, or starts to charge it.
    void Press();
    /// Ends the press. If `other`, the player's other fire control, is still pressed for the same weapon, the weapon
    /// keeps firing. Some weapons fire when the control is released; they don't if `mayShoot` is false.
    void Release(bool mayShoot, const FireInput& other);
    /// Ends the press without firing, even if the player no longer controls the entity that was firing.
    void ReleaseTrigger();

private:
    /// Returns the controlled entity, or null if it may not fire.
    GameEntity* Shooter() const;
    /// Called when the control is released. Some weapons only fire at this moment, not when the control is pressed.
    /// Fires such a weapon if possible, and returns whether it did.
    bool Shoot(bool mayShoot, const FireInput& other) const;

    bool mIsStick;
    /// Entity that is firing because of this input.
    EntityRef mFiringEntity;
    /// Entity whose weapon is being charged by this input.
    EntityRef mChargingEntity;
};

}  // namespace Quillory
