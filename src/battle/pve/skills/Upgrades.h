#pragma once

#include <cstdint>

namespace Quillory {

class GameEntity;

/// What an actor's upgrades make of the numbers of his skills. Without an actor, or his data, a number stays.
namespace PVE2GamePlayUtils {

float GetPlayerBuffRange(const GameEntity* actor, float range);
float GetPlayerBuffCDTimeFloat(const GameEntity* actor, float seconds);
/// These two give milliseconds, and round up.
int32_t GetPlayerBuffCDTime(const GameEntity* actor, int64_t milliseconds);
int32_t GetPlayerBuffDurationTime(const GameEntity* actor, int64_t milliseconds);

/// The level of the buff that the actor has given himself; 1 without it.
int32_t SkillLevelOf(const GameEntity& actor, int32_t skillId);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
