#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/TimeManager.h"
#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/combat/damage/DamageNotifyEvent.h"
#include "battle/combat/damage/LocalDamageReqComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "net/Requests.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

/// Sends all records in one request and clears the list.
void SendAndClear(RecordList<PbProtocol::DamageData>& records) {
    if (records.empty()) return;
    auto request = ProtoFactory::Get<PbProtocol::C2BDamageInfoReq>();
    request->damageList.Swap(records);
    Send(std::move(request), PbProtocol::MSGID_C2BATTLE_DAMAGEINFO_REQ);
}

}  // namespace

/// Sends the hits since the last step, and displays those that were applied on this client. Regularly sends the local
/// player's damage and kill totals.
class DamageInfoSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    DamageInfoSystem() : CommonSystem(Matcher::AllOf<DamageInfoComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            const Ref<DamageInfoComponent> damage = entity.damageInfoComponent();
            SendAndClear(damage->GetDamageDatas());
            // In an offline battle, the server inside the game answers immediately. This can destroy the component.
            if (!damage || damage->GetLocalDamageData().empty()) continue;
            // Only stores the damage for later steps, so the component can't be destroyed here.
            DamageNotifyEvent::LocalMsgHandle(damage->GetLocalDamageData());
            damage->GetLocalDamageData().Clear();
        }

        const GameEntity* player = LocalPlayer();
        if (!player || !player->initialWeaponComponent()) return;
        syncDamageTime += TimeManager::LogicFrameDeltaTime();
        if (syncDamageTime < PVE2GamePlayConstant::Get().SyncSkillDamageTime) return;
        syncDamageTime = 0;
        SendTotals(*player->initialWeaponComponent());
    }

private:
    /// Sends the damage that each of the player's skills has done so far, and the number of kills.
    static void SendTotals(const InitialWeaponComponent& weapon) {
        auto totals = ProtoFactory::Get<PbProtocol::C2BattleSkillDamageNotify>();
        for (const auto& [id, damage] : weapon.GetAllDamageStat()) {
            if (PVE2GamePlayConstant::NeedNotifySkillDamage(id))
                totals->skillDamageList.Add({.skillId = id, .damage = damage});
        }
        const auto monsters = weapon.GetKillInfos().find(PbProtocol::EActorType_Monster);
        totals->killInfoList.Add({.actorType = PbProtocol::EActorType_Monster,
                                  .count = monsters == weapon.GetKillInfos().end() ? 0 : monsters->second});
        totals->killCount = weapon.killCount;
        Send(std::move(totals));
    }

    float syncDamageTime = 0;
};

/// Sends the damage collected in `LocalDamageReqComponent`.
class LocalDamageReqSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    LocalDamageReqSystem() : CommonSystem(Matcher::AllOf<LocalDamageReqComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) SendAndClear(entity.localDamageReqComponent()->damageDatas);
    }
};

REGISTER_SYSTEM(DamageInfoSystem)
REGISTER_SYSTEM(LocalDamageReqSystem)

}  // namespace Quillory
