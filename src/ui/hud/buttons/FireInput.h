#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Translates presses of a fire button or fire stick into flags on the weapon. The weapon system then fires the shots.
class FireInput {
public:
    /// The stick differs from the button in three ways: it works even if the weapon is disabled, it starts a charge
    /// only after the pause between shots, and its charged shots count as manual fire.
    enum class Kind { Button, Stick };

    explicit FireInput(Kind kind) : mIsStick(kind == Kind::Stick) {}

    void Press();
    /// Ends the press. The weapon keeps firing if `other` is still pressed for it. Weapons that fire on release do so
    /// only if `mayShoot` is true.
    void Release(bool mayShoot, const FireInput& other);
    /// Ends the press without a shot, even if the player no longer controls the entity that was firing.
    void ReleaseTrigger();

private:
    /// Returns the controlled entity, or null if it may not fire.
    GameEntity* Shooter() const;
    /// Fires a weapon that shoots on release. Returns whether a shot will follow.
    bool Shoot(bool mayShoot, const FireInput& other) const;

    bool mIsStick;
    /// The entity that this input is firing for.
    EntityRef mFiringEntity;
    /// The entity whose weapon this input is charging.
    EntityRef mChargingEntity;
};

}  // namespace Quillory
