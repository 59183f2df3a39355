#pragma once

#include <cstdint>

namespace Quillory {

class GameEntity;

/// Applies an actor's upgrades to the values of its skills. If the actor or its data is missing, the functions return
/// the value unchanged.
namespace PVE2GamePlayUtils {

float GetPlayerBuffRange(const GameEntity* actor, float range);
float GetPlayerBuffCDTimeFloat(const GameEntity* actor, float seconds);
// The next two functions round the result up to whole milliseconds.
int32_t GetPlayerBuffCDTime(const GameEntity* actor, int64_t milliseconds);
int32_t GetPlayerBuffDurationTime(const GameEntity* actor, int64_t milliseconds);

/// Returns a skill's level, which is the level of the buff with the same ID. Ignores buffs that come from another
/// actor. Returns 1 if there is no such buff.
int32_t SkillLevelOf(const GameEntity& actor, int32_t skillId);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
