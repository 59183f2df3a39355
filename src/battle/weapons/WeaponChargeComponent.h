#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// State of a charged shot in the tutorial. In other battles, `WeaponComponent` handles charging.
class WeaponChargeComponent final : public IComponent {
public:
    int32_t GetChargeActionID() const { return chargeActionID; }
    void SetChargeActionID(int32_t id) { chargeActionID = id; }
    /// Seconds until a shot is fully charged. 0 or less if the weapon can't be charged.
    float GetChargeTime() const { return chargeTime; }
    void SetChargeTime(float seconds) { chargeTime = seconds; }
    float ChargeDamageRatio() const { return chargeDamageRatio; }
    void SetChargeDamageRatio(float ratio) { chargeDamageRatio = ratio; }

    /// Input for the next fixed step. `IsTriggerCharging`: whether the player is holding the button. `IsNeedCancel`:
    /// whether to cancel the charge, even if the player is still holding the button.
    bool IsTriggerCharging() const { return isTriggerCharging; }
    void SetIsTriggerCharging(bool on) { isTriggerCharging = on; }
    bool IsNeedCancel() const { return isNeedCancel; }
    void SetIsNeedCancel(bool cancel) { isNeedCancel = cancel; }
    /// Returns whether the player is charging a shot. True as soon as the charge action is requested, even if it hasn't
    /// started yet.
    bool IsCharging() const { return isCharging; }
    void SetIsCharging(bool charging) { isCharging = charging; }

private:
    int32_t chargeActionID = 0;
    float chargeTime = 0, chargeDamageRatio = 0;
    bool isTriggerCharging = false, isNeedCancel = false, isCharging = false;
};

}  // namespace Quillory
