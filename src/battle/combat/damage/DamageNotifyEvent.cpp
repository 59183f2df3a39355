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

/// Queues either a damage number above the target or the damage itself. Returns whether the damage counts towards the
/// player's statistics.
bool RouteDamage(const PbProtocol::DamageData& record, const InitialWeaponComponent& weapon, bool isOwnWeapon) {
    const GameEntity* target = FindEntity(record.desIndex);
    auto* numbers = target ? target->localDamageInfoComponent() : nullptr;
    // Monsters show the damage of the player's own weapon, and that of certain skills.
    const bool isNumber =
        isOwnWeapon ? numbers != nullptr : PVE2GamePlayConstant::NeedShowServerDamageNum(record.weaponOrSkillId);
    if (isNumber) {
        const int32_t colour = PVE2GamePlayConstant::GetDamageTextColor(weapon.GetAttackBase(), record.damage);
        if (numbers) numbers->AddData(target->Index(), record.damage, colour, record.bulletId);
        return numbers != nullptr;
    }
    if (auto* received = GetSceneComponent<DamageReceiveComponent>()) received->SetData(record);
    auto* interrupts = target ? target->interruptComponent() : nullptr;
    if (interrupts) interrupts->AddHitStatus(PbProtocol::EPhysicsHitType_DmageInterrupt);
    return interrupts || (target && isOwnWeapon);
}

void RouteDamages(const RecordList<PbProtocol::DamageData>& records) {
    const GameEntity* player = LocalPlayer();
    auto* weapon = player ? player->initialWeaponComponent() : nullptr;
    if (!weapon) return;
    for (const auto& record : records) {
        const bool isOwnDamage = record.srcIndex == ActorIndex(*player);
        const bool counts = RouteDamage(record, *weapon, isOwnDamage && record.weaponOrSkillId == weapon->GetSkinId());
        if (counts && isOwnDamage) weapon->AddSkillDamageStat(record.weaponOrSkillId, record.damage);
    }
}

}  // namespace

void DamageNotifyEvent::LocalMsgHandle(const RecordList<PbProtocol::DamageData>& records) {
    const ProfilerSample sample("DmageNotify.HandleLocalMsg");
    RouteDamages(records);
}

void DamageNotifyEvent::Handle(const Message* message) {
    const ProfilerSample sample("DmageNotify.HandleNetMsg");
    if (message) RouteDamages(message->damageList);
}

REGISTER_NOTIFY_EVENT(DamageNotifyEvent)

}  // namespace Quillory
