#pragma once

#include <string_view>

/// Names of the blackboard variables that the tree nodes of a bot or summoned actor share.
namespace Quillory::StringConstant {

inline constexpr std::string_view BBNAME_PLAYER = "PlayerEntity";
inline constexpr std::string_view BBNAME_AIENTITY = "LogicEntity";
inline constexpr std::string_view BBNAME_TARGET = "TargetEntity";
inline constexpr std::string_view BBNAME_FOOTBALL = "FootBallEntity";
inline constexpr std::string_view BBNAME_FRONTTARGET = "FrontTargetEntity";
/// The enemy that is nearest to the bot. Updated five times a second.
inline constexpr std::string_view BBNAME_TEMP_ENEMYTARGET = "TempTargetEntity";
inline constexpr std::string_view BBNAME_TARGET_WEAPON = "TargetWeapomn";

/// These two variables don't exist on any blackboard, so setting them has no effect.
inline constexpr std::string_view BBNAME_RAND_PROPTARGET = "RandomPropTargetEntity";
inline constexpr std::string_view BBNAME_RAND_ENEMYTARGET = "RandomEnemyTargetEntity";

inline constexpr std::string_view BBNAME_PVE2_SUMMON_ACTOR_TRANSFORM = "PVE2SummonActorTransform";
inline constexpr std::string_view BBKEY_PVE2_ACTOR_STATE = "SummonActorState";
inline constexpr std::string_view BBNAME_PVE2_FOLLOW_TARGET_POS = "SummonActorFollowPos";
inline constexpr std::string_view BBNAME_PVE2_PLAY_SKILL_SOUND = "PVE2PlaySkillSound";

}  // namespace Quillory::StringConstant
