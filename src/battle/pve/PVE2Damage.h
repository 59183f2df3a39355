#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;

/// Calculates damage on the client and handles its effects: hit reactions, damage numbers and deaths.
namespace PVE2GamePlayUtils {

/// Returns whether the entity is dead or null.
bool IsEntityDead(const GameEntity* entity);
/// Returns whether the entity is dead or null, or will be dead or removed in the next step.
bool IsEntityDeadOrDying(const GameEntity* entity);
/// Returns whether the actor is an elite monster or a boss. The server decides when these die.
bool IsServerActorType(const GameEntity& entity);

/// Returns the damage of a hit, at least 0. `useWeaponSkinId`: ID of the attacker's weapon skin or of a skill.
/// `hurtPart`: an `EActorPartType`.
int32_t ComputeWeaponDamage(const GameEntity& attacker, const GameEntity& victim, int32_t useWeaponSkinId,
                            int32_t hurtPart, bool bCollisionDamage);
/// Removes a killed target in the next step, unless it is the local player. If the local player killed it, also counts
/// the kill and, for a normal monster, shows the damage.
void OnActorDeadNotify(GameEntity& attacker, GameEntity& target, int32_t weaponOrSkillId, int32_t dmgNum,
                       bool bSkipDeadAction);
/// Shows the damage as a number above the actor.
void TriggerDamageInfo(uint64_t dstIndex, int32_t damage, int32_t colorIndex);

/// Plays the target's hit reaction, directed away from the attacker or along `direction`. If the target has a hit
/// action of its own, plays that instead of `actionId`.
void AddHitEffectAction(int32_t actionId, const GameEntity* attacker, GameEntity* target, bool enablePunchBack);
void AddHitEffectAction(int32_t actionId, GameEntity& target, const Vector3& direction, bool enablePunchBack);

}  // namespace PVE2GamePlayUtils

namespace PVE2LocalBuffParamUtils {

/// Returns the damage of a buff at this level, or 0 if it has none. In the buff's table row, "120" and "120|1" are
/// absolute values, and "5|2" is 5 percent of the target's maximum health.
float ParseBuffDamage(const GameEntity& target, int32_t buffId, int32_t level);

}  // namespace PVE2LocalBuffParamUtils

}  // namespace Quillory
