#include "battle/combat/damage/DamageNotifyEvent.h"

#include "actions/runner/InterruptComponent.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/combat/damage/DamageReceiveComponent.h"
#include "battle/combat/damage/LocalDamageInfoComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "core/profiling/ProfilerSample.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

/// Handles damage that the server has reported. `weapon` is the local player's weapon, and `isByWeapon` says whether it
/// has caused the damage. Returns whether the damage counts towards the player's statistics.
bool HandleDamage(const PbProtocol::DamageData& record, const InitialWeaponComponent& weapon, bool isByWeapon) {
    const GameEntity* target = FindEntity(record.desIndex);

    // Monsters show the damage of the local player's weapon and of certain skills as a number above them. This damage
    // doesn't interrupt their actions.
    auto* numbers = target ? target->localDamageInfoComponent() : nullptr;
    const bool isShownAsNumber =
        isByWeapon ? numbers != nullptr : PVE2GamePlayConstant::NeedShowServerDamageNum(record.weaponOrSkillId);
    if (isShownAsNumber) {
        const int32_t colour = PVE2GamePlayConstant::GetDamageTextColor(weapon.GetAttackBase(), record.damage);
        if (numbers) numbers->AddData(target->Index(), record.damage, colour, record.bulletId);
        return numbers != nullptr;
    }

    // In all other cases, the HUD is notified in the next step, and the damage can interrupt an action of the target.
    if (auto* received = GetSceneComponent<DamageReceiveComponent>()) received->SetData(record);
    auto* interrupts = target ? target->interruptComponent() : nullptr;
    if (interrupts) interrupts->AddHitStatus(PbProtocol::EPhysicsHitType_DmageInterrupt);
    // Damage by skills only counts if the target has actions that it could interrupt.
    return interrupts || (target && isByWeapon);
}

void HandleDamages(const RecordList<PbProtocol::DamageData>& records) {
    const GameEntity* player = LocalPlayer();
    auto* weapon = player ? player->initialWeaponComponent() : nullptr;
    if (!weapon) return;
    for (const auto& record : records) {
        const bool isOwnDamage = record.srcIndex == ActorIndex(*player);
        const bool isByWeapon = isOwnDamage && record.weaponOrSkillId == weapon->GetSkinId();
        const bool counts = HandleDamage(record, *weapon, isByWeapon);
        if (counts && isOwnDamage) weapon->AddSkillDamageStat(record.weaponOrSkillId, record.damage);
    }
}

}  // namespace

void DamageNotifyEvent::LocalMsgHandle(const RecordList<PbProtocol::DamageData>& records) {
    const ProfilerSample sample("DmageNotify.HandleLocalMsg");
    HandleDamages(records);
}

void DamageNotifyEvent::Handle(const Message* message) {
    const ProfilerSample sample("DmageNotify.HandleNetMsg");
    if (message) HandleDamages(message->damageList);
}

REGISTER_NOTIFY_EVENT(DamageNotifyEvent)

}  // namespace Quillory
