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
    thresholdCnt = info.heat_threshold;
    addCnt = info.heat_add;
    reduceCnt = info.heat_reduce;
    dizzyReduceCnt = info.heat_dizzy_reduce;
    reduceInterval = info.heat_reduce_interval;
    dizzyTime = info.heat_dizzy;
    effectRatio = info.heat_effect;
    // `reduceCnt` is the heat that the weapon loses per second. Convert it to seconds per unit of heat.
    unIntReduceInterval = reduceCnt == 0 ? std::numeric_limits<float>::infinity() : 1.0f / reduceCnt;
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
