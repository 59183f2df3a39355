#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Keeps an action running while the tutorial's input holds a charge. Other battles charge through the
/// `WeaponComponent`.
class WeaponChargeComponent final : public IComponent {
public:
    int32_t GetChargeActionID() const { return chargeActionID; }
    void SetChargeActionID(int32_t id) { chargeActionID = id; }
    /// The seconds of a full charge; 0 or less for a weapon that does not charge.
    float GetChargeTime() const { return chargeTime; }
    void SetChargeTime(float seconds) { chargeTime = seconds; }
    float ChargeDamageRatio() const { return chargeDamageRatio; }
    void SetChargeDamageRatio(float ratio) { chargeDamageRatio = ratio; }

    /// Whether the input is held, and whether a cancel waits; the next fixed step handles them in this order.
    bool IsTriggerCharging() const { return isTriggerCharging; }
    void SetIsTriggerCharging(bool held) { isTriggerCharging = held; }
    bool IsNeedCancel() const { return isNeedCancel; }
    void SetIsNeedCancel(bool cancel) { isNeedCancel = cancel; }
    /// Whether the charge's action was asked for and not removed.
    bool IsCharging() const { return isCharging; }
    void SetIsCharging(bool charging) { isCharging = charging; }

private:
    int32_t chargeActionID = 0;
    float chargeTime = 0, chargeDamageRatio = 0;
    bool isTriggerCharging = false, isNeedCancel = false, isCharging = false;
};

}  // namespace Quillory
