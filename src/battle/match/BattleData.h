#pragma once

#include <cstdint>

/// What a battle's map and tables hold beside the rows, loaded at the first question.
namespace Quillory {

struct BattleEmojiDataConfig;
struct SelectAreaInfo;

/// Where players may land on the map that is played; none where it has none.
const SelectAreaInfo* GetSelectAreaInfo();
/// The landing action of the map that is played.
int32_t battleRoyaleLandActionId();
/// The battle's emojis; none, and looked for again by the next call, as long as the asset is missing.
const BattleEmojiDataConfig* GetBattleEmojiConfigInfo();
/// The passive skill that another one leads to; 0 for none.
int32_t GetPassiveReleatedId(int32_t passiveId);

}  // namespace Quillory
