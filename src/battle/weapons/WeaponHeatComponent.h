#pragma once

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The heat of a rotary weapon: the hotter, the faster it fires, until it locks. The shoot action adds the heat.
class WeaponHeatComponent final : public IComponent {
public:
    /// Only a rotary weapon locks and cools.
    bool needCal = false;
    /// Where it locks, and from where on it fires no faster.
    int32_t maxHeatCnt = 0, thresholdCnt = 0;
    /// Of a shot, of a second of cooling, and of the end of a lock.
    int32_t addCnt = 0, reduceCnt = 0, dizzyReduceCnt = 0;
    /// Seconds: from the last shot until it cools, and of a lock.
    int32_t reduceInterval = 0, dizzyTime = 0;
    /// The part of the fire interval that a unit of heat takes off.
    float effectRatio = 0;
    /// Seconds in which it loses a unit.
    float unIntReduceInterval = 0;

    float heatCnt = 0;
    /// Seconds of cooling, and of the lock, so far.
    float reduceTimeDiff = 0, dizzyTimeDiff = 0;
    bool bOverHeat = false;
    /// Set by actions: it never locks; it fires at its fastest.
    bool bBanOverHeat = false, bRage = false;
    /// Counts the weapons; what an action has added to the limit of one ends with that one.
    uint32_t weaponsSetUp = 0;

    void SetWeaponInfoDta(const PbProtocol::WeaponInfosData& info);
    /// These two tell the local player's HUD.
    void Reset();
    void AddWeaponHeat(float addHeat);
    void BeginFire() { reduceTimeDiff = dizzyTimeDiff = 0; }
    /// The part of the fire interval that is taken off now.
    float GetCurEffectRatio() const { return effectRatio * (bRage || heatCnt > thresholdCnt ? thresholdCnt : heatCnt); }

private:
    void TellHud() const;
};

}  // namespace Quillory
