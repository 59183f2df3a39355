#include "actions/config/ActionConfigManager.h"
#include "actions/config/EntryForLevel.h"
#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "actions/nodes/weapons/Shooting.h"
#include "actions/runner/ActionRequests.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/GameValues.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponContinueHitComponent.h"
#include "battle/weapons/WeaponHeatComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/aiming/WeaponCrossHairComponent.h"
#include "core/events/RaiseEvent.h"
#include "core/strings/ParseNumber.h"
#include "engine/base/Format.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// Refills the magazine after the reload time, unless the node is stopped first.
class ReloadNode final : public ActionNode<EActionNodeType_ReloadNode> {
    /// Starts to reload the weapon.
    void OnStart(GameEntity& actor) override {
        const Ref<WeaponReloadComponent> rounds = actor.weaponReloadComponent();
        if (!rounds || !actor.weaponComponent()) return;

        // Show the progress of the reload. A listener may destroy the actor. `entity` is then null.
        if (auto* crossHair = actor.weaponCrossHairComponent(); crossHair && actor.isLocalPlayer()) {
            const auto secondsLeft = static_cast<float>(TimeLeft(*rounds));
            crossHair->PlayChangeClip(secondsLeft);
            RaiseEvent(Quillory_ECS_UI_Reload, [&](EvtParam& param) { param.fParam = secondsLeft; });
        }
        if (entity) Shooting::ReportBulletsUsed(actor);

        // Don't start reloading if a listener has stopped the action: `OnEnd` has already run.
        if (Status() != NodeStatus::Running || !entity || !rounds) return;
        if (const auto* skin = Shooting::SkinRow(actor))
            PlayNodeSound(skin->audio_change, PositionOf(actor), /*byOtherPlayer=*/false);
        rounds->SetIsReloading(true);
        rounds->TriggerReloadBullets();
    }

    void OnTick(GameEntity& actor) override {
        if (auto* rounds = actor.weaponReloadComponent()) {
            if (TimeLeft(*rounds) > 0) return;
            if (actor.weaponComponent()) rounds->Reload();
        }
        Succeed();
    }

    void OnEnd(GameEntity& actor) override {
        if (auto* rounds = actor.weaponReloadComponent()) rounds->SetIsReloading(false);
    }

    /// Returns the seconds until the reload is complete.
    static double TimeLeft(const WeaponReloadComponent& rounds) {
        return rounds.ReloadTime() - (Time::Now() - rounds.StartReloadTime());
    }
};

struct ForceFireNodeAttribute : ActionNodeAttribute {
    /// Whether to pull the trigger without marking it as pulled by the player (`WeaponComponent::isManualFire`).
    bool bGrenade = false;

    FIELDS(ForceFireNodeAttribute, bGrenade)
};

/// Keeps the trigger pulled while the node runs.
class ForceFireNode final : public ActionNode<EActionNodeType_ForceFireNode, ForceFireNodeAttribute> {
    void OnTick(GameEntity& actor) override {
        if (auto* weapon = actor.weaponComponent(); weapon && weapon->enable) Hold(*weapon, true);
    }

    void OnEnd(GameEntity& actor) override {
        if (auto* weapon = actor.weaponComponent()) Hold(*weapon, false);
    }

    void Hold(WeaponComponent& weapon, bool held) const {
        weapon.isTrigger = held;
        if (!attribute().bGrenade) weapon.isManualFire = held;
    }
};

struct SetWeaponFireNodeAttribute : ActionNodeAttribute {
    bool enable = true;

    FIELDS(SetWeaponFireNodeAttribute, enable)
};

/// Sets the weapon's `isFiring` when the node starts, and again when it ends. Shares the type of `SetWeaponEnableNode`,
/// because the server knows this node by that type.
class SetWeaponFireNode final : public ActionNode<EActionNodeType_SetWeaponEnableNode, SetWeaponFireNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        if (auto* weapon = actor.weaponComponent()) weapon->isFiring = attribute().enable;
    }

    void OnEnd(GameEntity& actor) override { OnStart(actor); }
};

struct SetWeaponEnableNodeAttribute : ActionNodeAttribute {
    /// Whether the weapon can be used.
    bool enable = true;
    /// Whether the weapon is visible.
    bool appear = true;
    /// Whether to undo `enable` when the node ends: a disabled weapon is enabled again, and an enabled one disabled.
    bool autoRevert_enable = false;
    /// Whether to undo `appear` when the node ends: a hidden weapon is shown again, and a shown one hidden.
    bool autoRevert_appear = false;

    FIELDS(SetWeaponEnableNodeAttribute, enable, appear, autoRevert_enable, autoRevert_appear)
};

/// Enables or disables the weapon, and shows or hides its model.
class SetWeaponEnableNode final : public ActionNode<EActionNodeType_SetWeaponEnableNode, SetWeaponEnableNodeAttribute> {
    /// Enables or disables the weapon, and shows or hides its model.
    void OnStart(GameEntity& actor) override {
        auto* weapon = actor.weaponComponent();
        if (!weapon) return;
        weapon->SetEnabled(attribute().enable);
        Show(actor, attribute().appear);

        // If the weapon was disabled, its `ShootNode` ends in its next tick. Also release the trigger, and start the
        // action that ends the shooting, unless the weapon fires rockets or has a scope.
        if (attribute().enable || HasState(actor, State::Dead) || FiresRockets(actor) || HasZoomAction(actor)) return;
        weapon->ReleaseTrigger();
        addActionRequest(actor, /*isAction=*/true, /*isAdd=*/true, weapon->shutShootActionID);
    }

    // Apply the settings again after a reconnect, because the actor has been equipped again.
    void OnTick(GameEntity& actor) override {
        auto* weapon = actor.weaponComponent();
        if (!weapon || !GetFightGame()->isReconnect) return;
        weapon->SetEnabled(attribute().enable);
        const auto* loadout = actor.initialWeaponComponent();
        if (loadout && loadout->GetAppearModel() != attribute().appear) Show(actor, attribute().appear);
    }

    void OnEnd(GameEntity& actor) override {
        auto* weapon = actor.weaponComponent();
        if (!weapon) return;
        if (attribute().autoRevert_enable) weapon->SetEnabled(!attribute().enable);
        if (attribute().autoRevert_appear) Show(actor, !attribute().appear);
    }

    static void Show(const GameEntity& actor, bool show) {
        if (auto* loadout = actor.initialWeaponComponent()) loadout->IsAppearModel(show);
    }

    static bool FiresRockets(const GameEntity& actor) {
        const auto* skin = Shooting::SkinRow(actor);
        const auto* bullet = skin ? Shooting::BulletRow(skin->bullet_model) : nullptr;
        return bullet && bullet->bullet_type == EBulletType_RPG;
    }
};

struct ChangeBulletCostNodeAttribute : ActionNodeAttribute {
    int32_t bulletCostCnt = 0;

    FIELDS(ChangeBulletCostNodeAttribute, bulletCostCnt)
};

/// Sets how many rounds each shot uses. Applies to all weapons equipped later in this battle.
class ChangeBulletCostNode final
    : public ActionNode<EActionNodeType_ChangeBulletCostNode, ChangeBulletCostNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        if (actor.weaponReloadComponent()) BattleValues().shootCostBulletCnt = attribute().bulletCostCnt;
        Succeed();
    }
};

struct ChangeContinueHitCntNodeAttribute : ActionNodeAttribute {
    int32_t continuHitCnt = 0;

    FIELDS(ChangeContinueHitCntNodeAttribute, continuHitCnt)
};

/// Sets the number of attacks before the weapon's special hit.
class ChangeContinueHitCntNodeNode final
    : public ActionNode<EActionNodeType_ChangeContinueHitCntNode, ChangeContinueHitCntNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        if (auto* combo = actor.weaponContinueHitComponent()) combo->ChangeContinueHitCnt(attribute().continuHitCnt);
        Succeed();
    }
};

struct ChangeSkillWeaponNodeAttribute : ActionNodeAttribute {
    int32_t changeWeaponID = 0;

    FIELDS(ChangeSkillWeaponNodeAttribute, changeWeaponID)
};

class ChangeSkillWeaponNode final
    : public ServerNode<EActionNodeType_ChangeSkillWeaponeNode, ChangeSkillWeaponNodeAttribute> {};

class ChargeNode final : public ServerNode<EActionNodeType_ChargeNode> {};

struct ChangeWeaponActionNodeAttribute : ActionNodeAttribute {
    /// Bit of `dataMask` that lets the next weapon keep the remaining rounds. The other bits are only used by the
    /// server.
    static constexpr int32_t kKeepRounds = 32;

    int32_t changeWeaponID = 0;
    int32_t dataMask = 0, dataMask_Revert = 0;
    bool bChangeSkill = false;
    EPlayerUseWeaponFlag changeWeaponType = EPlayerUseWeaponFlag_Skill;

    FIELDS(ChangeWeaponActionNodeAttribute, changeWeaponID, dataMask, dataMask_Revert, bChangeSkill, changeWeaponType)
};

/// Prepares the actor for a weapon that the server is about to send.
class ChangeWeaponActionNode final
    : public ActionNode<EActionNodeType_ChangeWeaponActionNode, ChangeWeaponActionNodeAttribute>,
      public IPreloadable {
    std::string Info() const override { return Format("切换武器到{0}", attribute().changeWeaponID); }

    void Preload(ActionPreload& load) const override { load.ChangeWeapon(attribute().changeWeaponID); }

    void OnStart(GameEntity& actor) override {
        auto* loadout = actor.initialWeaponComponent();
        if (loadout && (attribute().dataMask & attribute().kKeepRounds)) loadout->bResetMagazine = false;
        Succeed();
    }
};

/// Determines by how much the weapon's heat limit is raised.
enum class AddHeatType {
    /// Raise the limit by the node's `addHeatCnt`.
    Normal,
    /// Raise the limit by an entry of the action's `skillParams`, which contain one entry for each level of the weapon.
    Skill
};

struct WeaponHeatRageNodeAttribute : ActionNodeAttribute {
    /// Whether to let the weapon fire at its maximum rate. If false, the node instead raises the heat at which the
    /// weapon locks.
    bool bRage = false;
    int32_t addHeatCnt = 0;
    AddHeatType addType = AddHeatType::Normal;
    bool bRevert = false;

    FIELDS(WeaponHeatRageNodeAttribute, bRage, addHeatCnt, addType, bRevert)
};

/// Either makes a rotary weapon fire faster (`bRage`), or raises the heat at which it locks, so that it can fire
/// longer.
class WeaponHeatRageNode final : public ActionNode<EActionNodeType_WeaponHeatRageNode, WeaponHeatRageNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        auto* heat = actor.weaponHeatComponent();
        if (!heat) return;
        if (attribute().bRage) heat->bRage = true;
        else RaiseLimit(actor, *heat);
    }

    void OnEnd(GameEntity& actor) override {
        auto* heat = actor.weaponHeatComponent();
        if (!heat || !attribute().bRevert) return;
        if (attribute().bRage) heat->bRage = false;
        else RestoreLimit(*heat);
    }

    void RaiseLimit(const GameEntity& actor, WeaponHeatComponent& heat) {
        if (attribute().addType == AddHeatType::Normal) addHeatCnt = attribute().addHeatCnt;
        if (attribute().addType == AddHeatType::Skill) addHeatCnt = SkillAmount(actor);
        heat.maxHeatCnt += addHeatCnt;
        mWeaponSetupCount = heat.weaponSetupCount;
    }

    /// Undoes `RaiseLimit`, unless the actor has changed its weapon since then: the new weapon has its own limit.
    void RestoreLimit(WeaponHeatComponent& heat) const {
        const bool isSameWeapon = mWeaponSetupCount == heat.weaponSetupCount;
        if (isSameWeapon) heat.maxHeatCnt -= addHeatCnt;
    }

    /// Returns the amount from the action's `skillParams` for the level of the actor's weapon. Actors without weapons
    /// can also have skills, which then count as level 1.
    int32_t SkillAmount(const GameEntity& actor) const {
        const auto* loadout = actor.initialWeaponComponent();
        const auto* config = ActionConfigManager::sharedInstance().FindActionDataConfig(actionContext->actionID);
        const bool canHaveSkills = loadout || actor.HasComponent<SkillComponent>();
        if (!config || !canHaveSkills) return 0;
        const int32_t level = loadout ? loadout->GetLevel() : 1;
        const std::string* text = EntryForLevel(config->actionConfigData.skillParams, level);
        return text ? ParseInteger<int32_t>(*text).value_or(0) : 0;
    }

    /// The amount by which this run has raised the heat limit.
    int32_t addHeatCnt = 0;
    /// The `weaponSetupCount` when the heat limit was raised. It increases when the actor changes its weapon.
    uint32_t mWeaponSetupCount = 0;
};

struct BanWeaponOverHeatNodeAttribute : ActionNodeAttribute {
    bool bBanOverHeat = false;
    bool bRevert = false;

    FIELDS(BanWeaponOverHeatNodeAttribute, bBanOverHeat, bRevert)
};

/// Prevents a rotary weapon from locking when it overheats.
class BanWeaponOverHeatNode final
    : public ActionNode<EActionNodeType_BanWeaponOverHeatNode, BanWeaponOverHeatNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        if (auto* heat = actor.weaponHeatComponent()) heat->bBanOverHeat = attribute().bBanOverHeat;
    }

    void OnEnd(GameEntity& actor) override {
        auto* heat = actor.weaponHeatComponent();
        if (heat && attribute().bRevert) heat->bBanOverHeat = !attribute().bBanOverHeat;
    }
};

struct RecoilChangeNodeAttribute : ActionNodeAttribute {
    int32_t recoilInitSpeed = 0, recoilGForce = 0;
    bool bRevert = false;

    FIELDS(RecoilChangeNodeAttribute, recoilInitSpeed, recoilGForce, bRevert)
};

/// Has no effect. Ends immediately if the actor has no recoil.
class RecoilChangeNode final : public ActionNode<EActionNodeType_RecoilChangeNode, RecoilChangeNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        if (!actor.HasComponent<ScreenAimingComponent>()) Succeed();
    }
};

/// Discards the weapon's charge if the action is interrupted.
class ClearChargeDataNode final : public ActionNode<EActionNodeType_ClearChargeDataNode> {
    void OnEnd(GameEntity& actor) override {
        auto* weapon = actor.weaponComponent();
        if (!weapon || !actionContext || actionContext->interruptType == EInterruptType_None) return;
        weapon->pressDownTimeStamp = 0;
        weapon->chargeState = WeaponComponent::kNotCharging;
        weapon->ReleaseTrigger();
    }
};

}  // namespace

REGISTER_NODE(ReloadNode)
REGISTER_NODE(ForceFireNode)
REGISTER_NODE(SetWeaponFireNode)
REGISTER_NODE(SetWeaponEnableNode)
REGISTER_NODE(ChangeBulletCostNode)
REGISTER_NODE(ChangeContinueHitCntNodeNode)
REGISTER_NODE(ChangeSkillWeaponNode)
REGISTER_NODE(ChargeNode)
REGISTER_NODE(ChangeWeaponActionNode)
REGISTER_NODE(WeaponHeatRageNode)
REGISTER_NODE(BanWeaponOverHeatNode)
REGISTER_NODE(RecoilChangeNode)
REGISTER_NODE(ClearChargeDataNode)

}  // namespace Quillory
