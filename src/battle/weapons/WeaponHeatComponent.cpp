#include "battle/weapons/WeaponHeatComponent.h"

#include "core/events/RaiseEvent.h"
#include "ecs/world/GameEntity.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

void WeaponHeatComponent::SetWeaponInfoDta(const PbProtocol::WeaponInfosData& info) {
    // Actions that have raised `maxHeatCnt` must not undo that for the new weapon, so tell them that it has changed.
    ++weaponSetupCount;

    // Only rotary weapons can overheat.
    needCal = info.type == PbProtocol::EWeaponType_Gatlin;
    maxHeatCnt = info.heat_max;
    addCnt = info.heat_add;

    // Each unit of heat, up to `thresholdCnt`, shortens the time between shots by the fraction `effectRatio`.
    thresholdCnt = info.heat_threshold;
    effectRatio = info.heat_effect;

    // The weapon starts to cool down `reduceInterval` seconds after the last shot. It then loses `reduceCnt` units per
    // second, or one unit every `unIntReduceInterval` seconds.
    reduceInterval = info.heat_reduce_interval;
    reduceCnt = info.heat_reduce;
    unIntReduceInterval = reduceCnt == 0 ? std::numeric_limits<float>::infinity() : 1.0f / reduceCnt;

    // An overheated weapon can fire again after `dizzyTime` seconds, and is then `dizzyReduceCnt` units cooler.
    dizzyTime = info.heat_dizzy;
    dizzyReduceCnt = info.heat_dizzy_reduce;
    Reset();
}

void WeaponHeatComponent::Reset() {
    heatCnt = reduceTimeDiff = dizzyTimeDiff = 0;
    bOverHeat = bBanOverHeat = bRage = false;
    UpdateHud();
}

void WeaponHeatComponent::AddWeaponHeat(float addHeat) {
    heatCnt = std::max(0.0f, std::min<float>(maxHeatCnt, heatCnt + addHeat));
    UpdateHud();
}

void WeaponHeatComponent::UpdateHud() const {
    if (!GetEntity()->isLocalPlayer()) return;
    RaiseEvent(Quillory_ECS_UI_WeaponHeatChange, [&](EvtParam& param) { param.eParam = GetEntity(); });
}

REGISTER_ENTITY_COMPONENT(WeaponHeatComponent)

}  // namespace Quillory
