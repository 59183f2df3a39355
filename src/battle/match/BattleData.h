#pragma once

#include <cstdint>

/// Data about the battle's map, emojis and skills. Loaded on first use.
namespace Quillory {

struct BattleEmojiDataConfig;
struct SelectAreaInfo;

/// Returns the landing areas of the current map, or null if it has none.
const SelectAreaInfo* GetSelectAreaInfo();
/// Returns the ID of the action that lands the players on the map, or 0. Call `GetSelectAreaInfo` first, because it
/// loads the map's data.
int32_t battleRoyaleLandActionId();
/// Returns the emojis that players can use in battles. Null if the asset is missing; the next call will try again.
const BattleEmojiDataConfig* GetBattleEmojiConfigInfo();
/// Returns the ID of the first passive skill whose `surviorSkillId` starts with the number `passiveId`, or 0.
int32_t GetPassiveReleatedId(int32_t passiveId);

}  // namespace Quillory
