#include "battle/weapons/WeaponContinueHitComponent.h"

#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/weapons/WeaponComponent.h"
#include "core/events/RaiseEvent.h"
#include "ecs/world/GameEntity.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

void WeaponContinueHitComponent::SetWeaponInfoDta(const PbProtocol::WeaponInfosData& info) {
    hitActionId = info.continue_hit_action;
    hitEffectActionId = info.continue_hit_effect_action;
    continueHitCnt = info.continue_hit_cnt;
    hitCoolDown = info.continue_hit_cooldown;
}

void WeaponContinueHitComponent::AddShootCnt() {
    ++shootCnt;
    lastShootTime = Time::Now();
}

void WeaponContinueHitComponent::OnReportedAction(int32_t actionId) {
    const bool isSpecialHit = continueHitCnt != 0 && actionId == hitActionId;
    if (!isSpecialHit || IsControlledHere(*GetEntity())) return;
    // The special hit itself is counted next, which restarts the combo.
    shootCnt = continueHitCnt;
    hitStage = EContinueHitStage::ContinuHit;
    // The player's own client has stopped the running shoot action without a message (see `WeaponContinueHitSystem`).
    if (const auto* weapon = GetEntity()->weaponComponent())
        GetEntity()->actionV2Component()->Remove(weapon->shootActionID);
}

void WeaponContinueHitComponent::Recover() {
    auto* actions = GetEntity()->actionV2Component();
    if (actions && hitStage != EContinueHitStage::Normal) actions->Remove(hitEffectActionId);
    shootCnt = 0;
    lastShootTime = 0;
    hitStage = lastHitStage = EContinueHitStage::Normal;
    UpdateHud();
}

void WeaponContinueHitComponent::UpdateHud() const {
    if (!GetEntity()->isLocalPlayer()) return;
    RaiseEvent(Quillory_ECS_UI_FireButtonStateChange,
               [&](EvtParam& param) { param.bParam = hitStage != EContinueHitStage::Normal; });
}

REGISTER_ENTITY_COMPONENT(WeaponContinueHitComponent)

}  // namespace Quillory
