#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Where an emoji lies in the atlas.
struct EmojiConfigData {
    int32_t emojiId = 0;
    Vector2 atlasTilling;
    Vector2 atlasOffset;
    int32_t atlasIndex = 0;

    FIELDS(EmojiConfigData, emojiId, atlasTilling, atlasOffset, atlasIndex)
};

/// The asset with all emojis that players can show in a battle.
struct BattleEmojiDataConfig {
    std::vector<EmojiConfigData> emojiCfgList;

    EmojiConfigData& AddBattleEmojiData() { return emojiCfgList.emplace_back(); }

    FIELDS(BattleEmojiDataConfig, emojiCfgList)
};

}  // namespace Quillory
