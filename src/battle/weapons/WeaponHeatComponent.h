#pragma once

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The heat of a rotary weapon: the hotter, the faster it fires, until it locks. The shoot action adds the heat.
class WeaponHeatComponent final : public IComponent {
public:
    /// Whether the weapon locks and cools, as only a rotary one does.
    bool needCal = false;
    /// The heat at which the weapon locks, and that from which on it fires no faster.
    int32_t maxHeatCnt = 0, thresholdCnt = 0;
    /// The heat that a shot adds, and what a second of cooling and the end of a lock take off.
    int32_t addCnt = 0, reduceCnt = 0, dizzyReduceCnt = 0;
    /// Seconds from the last shot until the weapon cools, and seconds of a lock.
    int32_t reduceInterval = 0, dizzyTime = 0;
    /// The part of the fire interval that a unit of heat takes off.
    float effectRatio = 0;
    /// Seconds in which the weapon loses a unit of heat.
    float unIntReduceInterval = 0;

    float heatCnt = 0;
    /// Seconds of cooling, and of the lock, so far.
    float reduceTimeDiff = 0, dizzyTimeDiff = 0;
    bool bOverHeat = false;
    /// What actions have set: whether the weapon never locks, and whether it fires at its fastest.
    bool bBanOverHeat = false, bRage = false;
    /// The number of weapons so far; what an action has added to the limit of one ends with that one.
    uint32_t weaponsSetUp = 0;

    void SetWeaponInfoDta(const PbProtocol::WeaponInfosData& info);
    /// Resets or adds heat. These two tell the local player's HUD.
    void Reset();
    void AddWeaponHeat(float addHeat);
    void BeginFire() { reduceTimeDiff = dizzyTimeDiff = 0; }
    /// The part of the fire interval that is taken off now.
    float GetCurEffectRatio() const { return effectRatio * (bRage || heatCnt > thresholdCnt ? thresholdCnt : heatCnt); }

private:
    void TellHud() const;
};

}  // namespace Quillory
