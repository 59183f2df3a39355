#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;

/// Damage that this client calculates itself, and its consequences.
namespace PVE2GamePlayUtils {

/// Whether the entity is dead. Also true for null.
bool IsEntityDead(const GameEntity* entity);
/// Like `IsEntityDead`, but also true if the entity was killed or removed in this step. Its state only changes in the
/// next step.
bool IsEntityDeadOrDying(const GameEntity* entity);
/// Whether the actor is an elite or a boss. The server decides when they die.
bool IsServerActorType(const GameEntity& entity);

/// Returns the damage of a hit, at least 0. `useWeaponSkinId` is the attacker's weapon skin or a skill, `hurtPart` is
/// an `EActorPartType`.
int32_t ComputeWeaponDamage(const GameEntity& attacker, const GameEntity& victim, int32_t useWeaponSkinId,
                            int32_t hurtPart, bool bCollisionDamage);
/// Handles a death: removes the target in the next step. If the local player has killed it, counts the kill and shows
/// the damage.
void OnActorDeadNotify(GameEntity& attacker, GameEntity& target, int32_t weaponOrSkillId, int32_t dmgNum,
                       bool bSkipDeadAction);
/// Shows the damage as a number above the actor.
void TriggerDamageInfo(uint64_t dstIndex, int32_t damage, int32_t colorIndex);

/// Plays the target's reaction to a hit, away from the attacker or in the given direction. If the target has its own
/// hit action, it is played instead of `actionId`.
void AddHitEffectAction(int32_t actionId, const GameEntity* attacker, GameEntity* target, bool enablePunchBack);
void AddHitEffectAction(int32_t actionId, GameEntity& target, const Vector3& direction, bool enablePunchBack);

}  // namespace PVE2GamePlayUtils

namespace PVE2LocalBuffParamUtils {

/// Returns the damage of a buff at this level, or 0 if it has none. "120" or "120|1" in the buff's row are absolute
/// values, "5|2" is 5 percent of the target's maximum health.
float ParseBuffDamage(const GameEntity& target, int32_t buffId, int32_t level);

}  // namespace PVE2LocalBuffParamUtils

}  // namespace Quillory
