#pragma once

#include "ecs/world/BattleTurns.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// The trigger of an actor's weapon.
class WeaponComponent final : public IComponent, public IBattleTurns {
public:
    /// The weapon may be used.
    bool enable = true;
    /// Fire is asked for now, and by the player's own hand.
    bool isTrigger = false, isManualFire = false;
    /// The action of the shot, and of the aimed throw, was started and not stopped.
    bool isFiring = false, isParabola = false;
    /// Seconds between two shots, and the game time of the last one.
    float fireRate = 0, lastShootTime = 0;
    int32_t magazine = 0;

    /// When the charge was begun, on the server's clock; 0 while it is not held.
    int64_t pressDownTimeStamp = 0;
    /// Milliseconds for which it was held.
    float chargeTime = 0;
    /// 0 idle, 1 shown as charging, 2 shown as full.
    int32_t chargeState = 0;
    bool isForceChargeAtk = false;

    /// The spread of the last shot on the screen.
    Vector2 shootRandomOffsetPixel;

    void OnGameOver(GameEntity&) override;
};

}  // namespace Quillory
