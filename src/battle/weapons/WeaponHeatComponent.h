#pragma once

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Heat of a rotary weapon. The hotter the weapon, the faster it fires, until it overheats and can't fire for some
/// time. The shoot action adds the heat.
class WeaponHeatComponent final : public IComponent {
public:
    /// Whether the weapon can overheat. Only true for rotary weapons.
    bool needCal = false;
    /// `maxHeatCnt`: heat at which the weapon overheats. `thresholdCnt`: heat above which it doesn't fire any faster.
    int32_t maxHeatCnt = 0, thresholdCnt = 0;
    /// `addCnt`: heat added by a shot. `reduceCnt`: heat lost per second of cooling. `dizzyReduceCnt`: heat lost when
    /// an overheated weapon can fire again.
    int32_t addCnt = 0, reduceCnt = 0, dizzyReduceCnt = 0;
    /// `reduceInterval`: seconds from the last shot until cooling starts. `dizzyTime`: seconds until an overheated
    /// weapon can fire again.
    int32_t reduceInterval = 0, dizzyTime = 0;
    /// Fraction by which each unit of heat shortens the fire interval.
    float effectRatio = 0;
    /// Seconds of cooling until the weapon loses one unit of heat.
    float unIntReduceInterval = 0;

    float heatCnt = 0;
    /// `reduceTimeDiff`: seconds of cooling since the last unit of heat was lost. `dizzyTimeDiff`: seconds since the
    /// weapon overheated.
    float reduceTimeDiff = 0, dizzyTimeDiff = 0;
    bool bOverHeat = false;
    /// Set by actions. `bBanOverHeat`: the weapon never overheats. `bRage`: it always fires at its maximum rate.
    bool bBanOverHeat = false, bRage = false;
    /// Incremented for each new weapon. An action that raises `maxHeatCnt` uses this to undo the change only if the
    /// weapon is still the same.
    uint32_t weaponSetupCount = 0;

    /// Copies the settings of a new weapon from its table row. The weapon is cold at first.
    void SetWeaponInfoDta(const PbProtocol::WeaponInfosData& info);
    /// `Reset` and `AddWeaponHeat` both update the local player's HUD.
    void Reset();
    void AddWeaponHeat(float addHeat);
    void BeginFire() { reduceTimeDiff = dizzyTimeDiff = 0; }
    /// Returns the fraction by which the heat currently shortens the fire interval.
    float GetCurEffectRatio() const { return effectRatio * (bRage || heatCnt > thresholdCnt ? thresholdCnt : heatCnt); }

private:
    void UpdateHud() const;
};

}  // namespace Quillory
