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
            if (loadout->isWeaponChange) {
                loadout->isWeaponChange = false;
                ChangeWeapon(actor, *loadout);
            }
            // The weapon change raises events, and a listener may have destroyed the actor.
            if (!loadout || !loadout->isOverLayChange) continue;
            loadout->isOverLayChange = false;
            if (actor.isLocalPlayer()) RaiseOverLayRefresh(*loadout);
        }
    }

private:
    /// A weapon change that is being applied. `loadout`, `row` and `skin` belong to the new weapon.
    struct Change {
        GameEntity& actor;
        InitialWeaponComponent& loadout;
        const PbProtocol::WeaponInfosData& row;
        const PbProtocol::WeaponSkinData& skin;

        /// Returns one of the actor's current properties, a `PbProtocol::PROPERTY_DATA_TYPE` that is a time in seconds.
        float Seconds(int32_t property) const {
            const auto* data = actor.actorDataComponent();
            return data ? data->GetNowFloat(property) : 0;
        }
    };

    /// Applies a weapon change to the actor's other components, its models and its skills.
    static void ChangeWeapon(GameEntity& actor, InitialWeaponComponent& loadout) {
        if (!loadout.GetWeaponInfosData()) return;
        const Change change{actor, loadout, *loadout.GetWeaponInfosData(), *loadout.GetWeaponSkinData()};
        // Keep the order: `SetReload`, for example, needs the magazine size that `ResetFiring` sets. Check before each
        // step whether the component still exists: some steps raise events, and a listener may destroy the actor.
        const Ref held(&loadout);
        for (const auto step :
             {SetSkills, ResetFiring, SetModels, SetAim, ResetZoom, ResetCharge, SetReload, SetIdleRests, SetHeat,
              SetExoskeleton, SetContinueHit, TriggerWeaponInfoChange, ChangeBehaviourTree, TriggerPassviceAction}) {
            if (held) step(change);
        }
    }

    /// Puts the weapon's two skills into the actor's skill slots, unless the actor already has the weapon's main skill.
    static void SetSkills(const Change& change) {
        using namespace PbProtocol;
        auto* skills = change.actor.skillComponent();
        if (!skills) return;
        const int32_t action = change.loadout.GetWeaponSkinSkillActionId();
        if (skills->GetCurrentSkillId(ESkillSlotType_Weapon) == change.row.skill &&
            skills->GetCurrentSkillActionId(ESkillSlotType_Weapon) == action)
            return;

        const int32_t level = change.loadout.GetLevel(), subAction = change.loadout.GetWeaponSkinSubskillActionId();
        skills->SetNewSkillId(change.row.skill, action, ESkillSlotType_Weapon);
        skills->SetNewSkillId(change.row.skill_sub, subAction, ESkillSlotType_Expendable);
        skills->SetNewSkillLevel(level, ESkillSlotType_Weapon);
        skills->SetNewSkillLevel(level, ESkillSlotType_Expendable);
    }

    /// Stops the old weapon's shoot action, and then copies the new weapon's settings to the `WeaponComponent`.
    static void ResetFiring(const Change& change) {
        const Ref weapon(change.actor.weaponComponent());
        if (!weapon) return;

        // Stop the running shoot action, and start the action that follows it (`shutShootActionID`).
        auto* actions = change.actor.actionV2Component();
        if (actions && actions->GetSameActionIdRuningCount(weapon->shootActionID) > 0)
            actions->Remove(weapon->shootActionID);
        weapon->requestCancelShootAction(/*isForceCancel=*/true);

        // Also cancel what hasn't led to a shot yet, such as a charge or an aimed throw. This may end an action, and
        // the end of an action may destroy the actor.
        weapon->CancelPendingShots();
        if (weapon) weapon->SetWeaponParam(change.row);
    }

    static void SetModels(const Change& change) { SetWeaponModel(change.actor); }

    static void SetAim(const Change& change) {
        if (auto* aiming = change.actor.screenAimingComponent()) aiming->SetParameter(change.row);
        if (auto* crossHair = change.actor.weaponCrossHairComponent()) crossHair->SetParameter(change.skin, change.row);
    }

    /// Ends the old weapon's zoom, and sets the actions with which the new weapon zooms in and out.
    static void ResetZoom(const Change& change) {
        const Ref zoom(change.actor.weaponZoomComponent());
        if (!zoom) return;
        // Forget that the player wants to zoom in.
        zoom->SetIsTriggerZoom(false);
        // Zoom out before the IDs change: only the old weapon's action can end its zoom.
        zoom->ZoomOut();
        if (!zoom) return;
        const int32_t zoomIn = change.row.templateId2, zoomOut = change.row.templateId4;
        zoom->SetZoomActionID(zoomIn);
        zoom->SetCancelZoomActionID(zoomOut);
        zoom->SetIsZooming(false);
    }

    /// Stops charging the old weapon, and sets the new weapon's charging time, action and damage.
    static void ResetCharge(const Change& change) {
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

    /// Cancels the old weapon's reload, and sets up the new weapon's magazine.
    static void SetReload(const Change& change) {
        auto* reload = change.actor.weaponReloadComponent();
        const auto* weapon = change.actor.weaponComponent();
        if (!reload || !weapon) return;
        InitialWeaponComponent& loadout = change.loadout;
        reload->SetIsNeedCancel(true);
        reload->SetReloadTime(change.Seconds(PbProtocol::PROPERTY_DATA_TYPE_RELOAD_SPEED));
        // Each weapon slot (the flag) has its own magazine. It is filled now if `bResetMagazine` is set. An action that
        // changes the weapon without filling the magazine clears this flag, but only for a single change.
        reload->SetWeaponFlagDatas(loadout.GetFlag(), loadout.GetSkinId(), weapon->magazine, loadout.bResetMagazine,
                                   loadout.GetReloadTriggerInterval());
        loadout.bResetMagazine = true;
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
                // The players fight for a hat, which has a weapon of its own. A bot with this weapon behaves as
                // configured for the weapon. With any other weapon, it returns to its usual behaviour.
                const auto* hatWeapon = Tables().GetGameConfigDataByName("cowboy_weaponId");
                const bool hasHatWeapon = change.skin.tblId == (hatWeapon ? hatWeapon->valueInt : 0);
                return hasHatWeapon ? change.row.ai_agent_id : data.agentId;
            }
        }
        return std::nullopt;
    }

    /// In some modes, bots behave differently depending on their weapon. Switches to the matching behaviour tree.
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

    /// Starts the actions of the passive skills unlocked by the weapon's star level. The table row contains one skill
    /// per star, and a weapon has all skills up to its star level. A weapon with only one star has none.
    static void TriggerPassviceAction(const Change& change) {
        const auto* upgrades = change.loadout.GetStarUpgradeInfosData();
        auto* actions = change.actor.actionV2Component();
        const int32_t stars = change.loadout.GetStarLv();
        if (stars <= 1 || !upgrades || !actions) return;

        const auto skills = ValuesOf(upgrades->pskill);
        const auto unlocked = skills.first(std::min<size_t>(stars, skills.size()));
        for (const int32_t id : unlocked) {
            const auto* skill = id != 0 ? Tables().GetPassiveSkillInfosDataByID(id) : nullptr;
            if (!skill) continue;
            for (const int32_t action : ValuesOf(skill->clientActionList)) {
                if (action != 0) actions->Add(action).isInterrupt = false;
            }
        }
    }

    /// Notifies the HUD of the weapon's skin and stacking level. The HUD doesn't show them for the first weapon.
    static void RaiseOverLayRefresh(const InitialWeaponComponent& loadout) {
        const int32_t skin = loadout.GetSkinId();
        RaiseEvent(OverLayRefreshEvent{
            .weaponSkinId = skin, .overLay = loadout.overLay, .isShown = skin != firstWeaponSkinID});
    }
};

REGISTER_SYSTEM(InitialWeaponSystem)

}  // namespace Quillory
