#include "actions/runner/ActionV2Component.h"
#include "actions/tree/CreationUtility.h"
#include "assets/pools/AssetPool.h"
#include "battle/BattleHelpers.h"
#include "battle/GameValues.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/ai/AgentComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/events/WeaponEvents.h"
#include "battle/weapons/ExoskeletonComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/WeaponChargeComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponContinueHitComponent.h"
#include "battle/weapons/WeaponHeatComponent.h"
#include "battle/weapons/WeaponModels.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/WeaponZoomComponent.h"
#include "battle/weapons/aiming/ScreenAimingComponent.h"
#include "battle/weapons/aiming/WeaponCrossHairComponent.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

/// Applies a weapon change to all components that depend on the weapon.
class InitialWeaponSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    InitialWeaponSystem() : CommonSystem(Matcher::AllOf<InitialWeaponComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& actor : GetEntities()) {
            const Ref loadout(actor.initialWeaponComponent());
            if (std::exchange(loadout->isWeaponChange, false)) ChangeWeapon(actor, *loadout);
            if (loadout && std::exchange(loadout->isOverLayChange, false) && actor.isLocalPlayer())
                RaiseOverLayRefresh(*loadout);
        }
    }

private:
    struct Change {
        GameEntity& actor;
        InitialWeaponComponent& loadout;
        const PbProtocol::WeaponInfosData& row;
        const PbProtocol::WeaponSkinData& skin;

        float Seconds(int32_t property) const {
            const auto* data = actor.actorDataComponent();
            return data ? data->GetNowFloat(property) : 0;
        }
    };

    static void ChangeWeapon(GameEntity& actor, InitialWeaponComponent& loadout) {
        if (!loadout.GetWeaponInfosData()) return;
        const Change change{actor, loadout, *loadout.GetWeaponInfosData(), *loadout.GetWeaponSkinData()};
        // Check before each step whether the component still exists: some steps raise events, and a listener may
        // destroy the actor.
        const Ref held(&loadout);
        for (const auto step :
             {SetSkills, SetFiring, SetModels, SetAim, SetZoom, SetCharge, SetReload, SetIdleRests, SetHeat,
              SetExoskeleton, SetContinueHit, TriggerWeaponInfoChange, ChangeBehaviourTree, TriggerPassviceAction}) {
            if (held) step(change);
        }
    }

    static void SetSkills(const Change& change) {
        constexpr auto kOwn = PbProtocol::ESkillSlotType_Weapon, kUsedUp = PbProtocol::ESkillSlotType_Expendable;
        auto* skills = change.actor.skillComponent();
        const int32_t action = change.loadout.GetWeaponSkinSkillActionId();
        if (!skills) return;
        if (skills->GetCurrentSkillId(kOwn) == change.row.skill && skills->GetCurrentSkillActionId(kOwn) == action)
            return;
        skills->SetNewSkillId(change.row.skill, action, kOwn);
        skills->SetNewSkillId(change.row.skill_sub, change.loadout.GetWeaponSkinSubskillActionId(), kUsedUp);
        for (const auto slot : {kOwn, kUsedUp}) skills->SetNewSkillLevel(change.loadout.GetLevel(), slot);
    }

    static void SetFiring(const Change& change) {
        const Ref weapon(change.actor.weaponComponent());
        if (!weapon) return;
        auto* actions = change.actor.actionV2Component();
        if (actions && actions->GetSameActionIdRuningCount(weapon->shootActionID) > 0)
            actions->Remove(weapon->shootActionID);
        weapon->requestCancelShootAction(true);
        if (weapon) weapon->CancelPendingShots();
        if (weapon) weapon->SetWeaponParam(change.row);
    }

    static void SetModels(const Change& change) { SetWeaponModel(change.actor); }

    static void SetAim(const Change& change) {
        if (auto* aiming = change.actor.screenAimingComponent()) aiming->SetParameter(change.row);
        if (auto* crossHair = change.actor.weaponCrossHairComponent()) crossHair->SetParameter(change.skin, change.row);
    }

    static void SetZoom(const Change& change) {
        const Ref zoom(change.actor.weaponZoomComponent());
        if (!zoom) return;
        zoom->SetIsTriggerZoom(false);
        // Zoom out before the IDs change: only the old weapon's action can end its zoom.
        zoom->ZoomOut();
        if (!zoom) return;
        zoom->SetZoomActionID(change.row.templateId2);
        zoom->SetCancelZoomActionID(change.row.templateId4);
        zoom->SetIsZooming(false);
    }

    static void SetCharge(const Change& change) {
        auto* charge = change.actor.weaponChargeComponent();
        if (!charge) return;
        auto* actions = change.actor.actionV2Component();
        if (charge->IsCharging() && actions) actions->Remove(charge->GetChargeActionID());
        charge->SetIsCharging(false);
        charge->SetIsTriggerCharging(false);
        charge->SetChargeActionID(change.row.charge_action_id);
        charge->SetChargeDamageRatio(change.row.charge_damage);
        charge->SetChargeTime(change.Seconds(PbProtocol::PROPERTY_DATA_TYPE_CHARGE));
    }

    static void SetReload(const Change& change) {
        auto* reload = change.actor.weaponReloadComponent();
        const auto* weapon = change.actor.weaponComponent();
        if (!reload || !weapon) return;
        InitialWeaponComponent& loadout = change.loadout;
        reload->SetIsNeedCancel(true);
        reload->SetReloadTime(change.Seconds(PbProtocol::PROPERTY_DATA_TYPE_RELOAD_SPEED));
        reload->SetWeaponFlagDatas(loadout.GetFlag(), loadout.GetSkinId(), weapon->magazine,
                                   std::exchange(loadout.bResetMagazine, true), loadout.GetReloadTriggerInterval());
    }

    static void SetIdleRests(const Change& change) {
        auto* animator = change.actor.animatorComponent();
        if (!animator) return;
        animator->IdleRestMax = change.skin.idleRestMax;
        animator->IdleDelay = change.skin.idleRestDelay / 1000.0f;
    }

    static void SetHeat(const Change& change) {
        if (auto* heat = change.actor.weaponHeatComponent()) heat->SetWeaponInfoDta(change.row);
    }

    static void SetExoskeleton(const Change& change) {
        if (auto* exoskeleton = change.actor.exoskeletonComponent()) exoskeleton->SetData(change.row, change.skin);
    }

    static void SetContinueHit(const Change& change) {
        auto* combo = change.actor.weaponContinueHitComponent();
        if (!combo) return;
        combo->Recover();
        combo->SetWeaponInfoDta(change.row);
    }

    static void TriggerWeaponInfoChange(const Change& change) {
        if (!change.actor.isLocalPlayer()) return;
        RaiseEvent(Quillory_ECS_GamePlay_WeaponInfoChange, [&](EvtParam& param) { param.eParam = &change.actor; });
    }

    /// Returns the ID of the AI table row for a bot with this weapon. The row selects the bot's behaviour tree. Empty
    /// in modes where the AI doesn't depend on the weapon.
    static std::optional<int32_t> AgentIdFor(const Change& change, const ActorDataComponent& data) {
        switch (GameModelId()) {
            case PbProtocol::EGameModeType_BattleRoyale:
            case PbProtocol::EGameModeType_BattleRoyaleMulti: return change.row.ai_agent_id;
            case PbProtocol::EGameModeType_CowBoy:
            case PbProtocol::EGameModeType_CowBoyMulti: {
                const auto* hatWeapon = Tables().GetGameConfigDataByName("cowboy_weaponId");
                return (hatWeapon ? hatWeapon->valueInt : 0) == change.skin.tblId ? change.row.ai_agent_id
                                                                                  : data.agentId;
            }
        }
        return std::nullopt;
    }

    static void ChangeBehaviourTree(const Change& change) {
        const auto* data = change.actor.actorDataComponent();
        auto* agent = change.actor.agentComponent();
        if (!agent || !data || data->actorType != PbProtocol::EActorType_Role) return;
        const auto id = AgentIdFor(change, *data);
        const auto* row = id ? Tables().GetAIInfosDataByID(*id) : nullptr;
        if (!row || row == agent->aIInfosData) return;
        agent->aIInfosData = row;
        if (const PoolItem tree = CreationUtility::GetBehaviourTree(row->btroot)) agent->ChangeNewBT(tree);
    }

    /// Starts the actions of the passive skills unlocked by the weapon's star level.
    static void TriggerPassviceAction(const Change& change) {
        const auto* upgrades = change.loadout.GetStarUpgradeInfosData();
        auto* actions = change.actor.actionV2Component();
        const int32_t stars = change.loadout.GetStarLv();
        if (stars <= 1 || !upgrades || !actions) return;
        const auto skills = ValuesOf(upgrades->pskill);
        for (const int32_t id : skills.first(std::min<size_t>(stars, skills.size()))) {
            const auto* skill = id != 0 ? Tables().GetPassiveSkillInfosDataByID(id) : nullptr;
            if (!skill) continue;
            for (const int32_t action : ValuesOf(skill->clientActionList)) {
                if (action != 0) actions->Add(action).isInterrupt = false;
            }
        }
    }

    static void RaiseOverLayRefresh(const InitialWeaponComponent& loadout) {
        const int32_t skin = loadout.GetSkinId();
        RaiseEvent(OverLayRefreshEvent{
            .weaponSkinId = skin, .overLay = loadout.overLay, .isShown = skin != firstWeaponSkinID});
    }
};

REGISTER_SYSTEM(InitialWeaponSystem)

}  // namespace Quillory
