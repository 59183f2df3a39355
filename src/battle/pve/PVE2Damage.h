#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;

/// The damage that this client works out itself, and what follows from it.
namespace PVE2GamePlayUtils {

/// Whether the entity is dead; true for none.
bool IsEntityDead(const GameEntity* entity);
/// Also true of one whom this step has killed or removed: his state follows with the next one.
bool IsEntityGoing(const GameEntity* entity);
/// Whether the actor is an elite or a boss, whose health is the server's.
bool IsServerActorType(const GameEntity& entity);

/// The damage, at least 0. The id is that of the attacker's weapon skin or of a skill; the part an `EActorPartType`.
int32_t ComputeWeaponDamage(const GameEntity& attacker, const GameEntity& victim, int32_t useWeaponSkinId,
                            int32_t hurtPart, bool bCollisionDamage);
/// Handles a death: the target is removed with the next step, and the local player's kill is counted and shown.
void OnActorDeadNotify(GameEntity& attacker, GameEntity& target, int32_t weaponOrSkillId, int32_t dmgNum,
                       bool bSkipDeadAction);
/// Lets a number float above the actor.
void TriggerDamageInfo(uint64_t dstIndex, int32_t damage, int32_t colorIndex);

/// Lets the target flinch, away from the attacker or in that direction; with his own action if he has one.
void AddHitEffectAction(int32_t actionId, const GameEntity* attacker, GameEntity* target, bool enablePunchBack);
void AddHitEffectAction(int32_t actionId, GameEntity& target, const Vector3& direction, bool enablePunchBack);

}  // namespace PVE2GamePlayUtils

namespace PVE2LocalBuffParamUtils {

/// The damage of a buff. A level's entry is "120" or "120|1" for so much, "5|2" for so many per cent of the target's
/// full health. 0 for a level without one.
float ParseBuffDamage(const GameEntity& target, int32_t buffId, int32_t level);

}  // namespace PVE2LocalBuffParamUtils

}  // namespace Quillory
