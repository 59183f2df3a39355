#include "battle/pve/PVE2Damage.h"

#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/ragdoll/PVE2MonsterFallingComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/combat/buffs/BuffParams.h"
#include "battle/crowd/PVE2MassActionComponent.h"
#include "battle/events/DamageEvents.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "core/events/RaiseEvent.h"
#include "core/profiling/ProfilerSample.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// The damage of an attack is the product of these two numbers.
struct AttackPower {
    float value = 0;
    float ratio = 0;
};

float SkillDamageRatio(const GameEntity& attacker, int32_t skillId) {
    const auto* row = Tables().GetPVE2SkillWeaponInfosDataByID(skillId);
    const auto* buffs = attacker.buffComponent();
    const int32_t level = buffs ? buffs->GetBuffLevel(skillId, ActorIndex(attacker)) : 1;
    if (!row || level < 1 || level > std::ssize(ValuesOf(row->damage_ratio))) return 0;
    return static_cast<float>(ValuesOf(row->damage_ratio)[level - 1]) / PVE2GamePlayConstant::FLOAT_ENLARGE;
}

/// Returns the attack power of a hit. The damage is its value multiplied by its ratio. `id` identifies what has hit the
/// victim: the skin of the attacker's weapon, or a skill. `part` is the part of the victim's body.
AttackPower AttackPowerOf(const GameEntity& attacker, const ActorDataComponent& data, int32_t id, int32_t part) {
    // `IsServerActorType` returns true for elites and bosses. All monsters store their attack power in this property.
    const bool isMonster = data.actorType == EActorType_Monster || PVE2GamePlayUtils::IsServerActorType(attacker);
    if (isMonster) return {static_cast<float>(data.GetNowInteger(PROPERTY_DATA_TYPE_TRUNK_DMG)), 1};

    const auto* weapon = attacker.initialWeaponComponent();
    if (!weapon) return {};
    const int64_t bonus = data.GetNowProperty(PROPERTY_DATA_TYPE_PVE_ADD_ATTACK_BASE);
    const auto value = static_cast<float>(bonus + weapon->GetAttackBase());
    const bool isWeaponDamage = weapon->GetWeaponSkinData() && weapon->GetWeaponSkinData()->tblId == id;
    if (!isWeaponDamage) return {value, SkillDamageRatio(attacker, id)};
    return {value, weapon->GetPVEDamageRatio(part) * data.GetNowFloat(PROPERTY_DATA_TYPE_PVE_ADD_BULLET_DMG)};
}

/// Applies the player's damage reduction, which is stored as a negative number. The reduction can't lower the damage
/// below a fixed fraction of the player's maximum health.
float ReducedForPlayer(float damage, const ActorDataComponent& player, bool collision) {
    const float minimum = std::ceil(PVE2GamePlayConstant::Get().DamageReductionLowestLimitationPer *
                                    static_cast<float>(player.GetMaxProperty(PROPERTY_DATA_TYPE_HP)));
    const int32_t reduction = player.GetNowProperty(collision ? PROPERTY_DATA_TYPE_PVE_COLLISION_DAMAGE_REDUCE
                                                              : PROPERTY_DATA_TYPE_PVE_BULLET_DAMAGE_REDUCE);
    return damage < minimum ? damage : std::max(damage + static_cast<float>(reduction), minimum);
}

/// Returns the factor by which the damage of the attacker's weapon decreases with the distance. The weapon has a list
/// with a percentage for each interval, whose last entry also applies to longer distances.
float DecayOverDistance(const GameEntity& attacker, float distance) {
    const auto* weapon = attacker.initialWeaponComponent();
    if (!weapon || weapon->GetDamageDecayList().empty()) return 1;
    const float interval = weapon->GetDamageDecayInterval() > 0 ? weapon->GetDamageDecayInterval() : 10;
    const auto& perCents = weapon->GetDamageDecayList();
    return perCents[std::clamp<int64_t>(ToInt(distance / interval), 0, std::ssize(perCents) - 1)] / 100;
}

}  // namespace

bool PVE2GamePlayUtils::IsEntityDead(const GameEntity* entity) {
    return !entity || HasState(*entity, State::Dead);
}

bool PVE2GamePlayUtils::IsEntityDeadOrDying(const GameEntity* entity) {
    if (IsEntityDead(entity)) return true;
    const auto* state = entity->stateComponent();
    return state && state->GetNewState() == EActorStatus_Destroy;
}

bool PVE2GamePlayUtils::IsServerActorType(const GameEntity& entity) {
    return ActorTypeOf(entity) == EActorType_Elite || ActorTypeOf(entity) == EActorType_Boss;
}

int32_t PVE2GamePlayUtils::ComputeWeaponDamage(const GameEntity& attacker, const GameEntity& victim,
                                               int32_t useWeaponSkinId, int32_t hurtPart, bool bCollisionDamage) {
    const auto* falling = victim.monsterFallingComponent();
    const auto* data = attacker.actorDataComponent();
    // Once a monster has fallen over an edge, it can neither attack nor be hurt.
    const bool hasFallen = falling && !falling->CanAttack();
    if (!data || hasFallen) return 0;
    AttackPower power = AttackPowerOf(attacker, *data, useWeaponSkinId, hurtPart);
    // Skills can change the damage that the player causes, and the damage that the player suffers.
    if (attacker.isLocalPlayer()) power.ratio *= data->GetNowFloat(PROPERTY_DATA_TYPE_DMAGE_OTHER);
    const auto* hurtPlayer = victim.isLocalPlayer() ? victim.actorDataComponent() : nullptr;
    if (hurtPlayer) power.ratio *= hurtPlayer->GetNowFloat(PROPERTY_DATA_TYPE_DMAGE_SELF);
    float damage = std::ceil(power.ratio * power.value);
    if (hurtPlayer) damage = ReducedForPlayer(damage, *hurtPlayer, bCollisionDamage);
    const float decay = DecayOverDistance(attacker, Distance(PositionOf(attacker), PositionOf(victim)));
    return std::max(ToInt(std::ceil(decay * damage)), 0);
}

void PVE2GamePlayUtils::OnActorDeadNotify(GameEntity& attacker, GameEntity& target, int32_t weaponOrSkillId,
                                          int32_t dmgNum, bool bSkipDeadAction) {
    if (!target.isLocalPlayer()) {
        // Elites belong to the server, which decides when they die.
        if (ActorTypeOf(target) == EActorType_Elite) Debug::LogError("Server Elite Dead In Client!!!!!!!");
        if (auto* state = target.stateComponent()) state->SetNewState(EActorStatus_Destroy);
    }
    auto* weapon = attacker.isLocalPlayer() ? attacker.initialWeaponComponent() : nullptr;
    if (!weapon) return;
    weapon->AddKillInfo(ActorTypeOf(target));

    // The damage isn't counted or shown if the monster disappears without its death action.
    if (bSkipDeadAction || ActorTypeOf(target) != EActorType_Monster) return;
    weapon->AddSkillDamageStat(weaponOrSkillId, dmgNum);
    TriggerDamageInfo(target.Index(), dmgNum,
                      PVE2GamePlayConstant::GetDamageTextColor(weapon->GetAttackBase(), dmgNum));
}

void PVE2GamePlayUtils::TriggerDamageInfo(uint64_t dstIndex, int32_t damage, int32_t colorIndex) {
    const ProfilerSample sample("PVE2.TriggerDamageInfo");
    PublishEvent(PVE2DamageInfoEvent{.victim = dstIndex, .damage = damage, .color = colorIndex});
}

void PVE2GamePlayUtils::AddHitEffectAction(int32_t actionId, const GameEntity* attacker, GameEntity* target,
                                           bool enablePunchBack) {
    if (!attacker || !target || attacker->BeDestory() || target->BeDestory()) return;
    AddHitEffectAction(actionId, *target, (PositionOf(*target) - PositionOf(*attacker)).Normalized(), enablePunchBack);
}

void PVE2GamePlayUtils::AddHitEffectAction(int32_t actionId, GameEntity& target, const Vector3& direction,
                                           bool enablePunchBack) {
    if (actionId < 1 || IsEntityDead(&target)) return;
    const auto* data = target.actorDataComponent();
    if (ActorTypeOf(target) == EActorType_Monster) {
        // All monsters flinch in the same way, without an action of their own.
        if (auto* crowd = GetSceneComponent<PVE2MassActionComponent>())
            crowd->AddHitEffectMonster(target, enablePunchBack);
    } else if (auto* actions = target.actionV2Component()) {
        // `actionId` is only used for actors whose table row doesn't define a reaction.
        ActionCommandV2& command = actions->Add(data && data->hitActionId > 0 ? data->hitActionId : actionId);
        command.isInterrupt = false;
        command.actionRequestData.dataMask = ActionMask::Direction;
        command.actionRequestData.actionData.direction = direction;
    }
}

float PVE2LocalBuffParamUtils::ParseBuffDamage(const GameEntity& target, int32_t buffId, int32_t level) {
    const auto* levels = BuffNumbers(buffId);
    const auto* data = target.actorDataComponent();
    if (!levels || !data || level < 1 || level > std::ssize(*levels)) return 0;
    const BuffEntry entry{(*levels)[level - 1]};
    const float kind = entry.numbers.size() == 2 ? entry.AsFloat(1) : 1;
    if (kind == 2) return entry.AsFloat(0) * static_cast<float>(data->GetMaxProperty(PROPERTY_DATA_TYPE_HP)) / 100;
    return kind == 1 ? entry.AsFloat(0) : 0;
}

}  // namespace Quillory
