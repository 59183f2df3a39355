#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Runs an action while the player holds the button to charge a shot. Only used in the tutorial; other battles charge
/// with the `WeaponComponent`.
class WeaponChargeComponent final : public IComponent {
public:
    int32_t GetChargeActionID() const { return chargeActionID; }
    void SetChargeActionID(int32_t id) { chargeActionID = id; }
    /// Seconds until a shot is fully charged. 0 or less if the weapon can't be charged.
    float GetChargeTime() const { return chargeTime; }
    void SetChargeTime(float seconds) { chargeTime = seconds; }
    float ChargeDamageRatio() const { return chargeDamageRatio; }
    void SetChargeDamageRatio(float ratio) { chargeDamageRatio = ratio; }

    /// `IsTriggerCharging`: the player is holding the button. `IsNeedCancel`: the charge has to be cancelled. The next
    /// fixed step checks both, in this order.
    bool IsTriggerCharging() const { return isTriggerCharging; }
    void SetIsTriggerCharging(bool held) { isTriggerCharging = held; }
    bool IsNeedCancel() const { return isNeedCancel; }
    void SetIsNeedCancel(bool cancel) { isNeedCancel = cancel; }
    /// Whether the charge action was requested and hasn't been removed.
    bool IsCharging() const { return isCharging; }
    void SetIsCharging(bool charging) { isCharging = charging; }

private:
    int32_t chargeActionID = 0;
    float chargeTime = 0, chargeDamageRatio = 0;
    bool isTriggerCharging = false, isNeedCancel = false, isCharging = false;
};

}  // namespace Quillory
