#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Position of an emoji in the atlas.
struct EmojiConfigData {
    int32_t emojiId = 0;
    Vector2 atlasTilling;
    Vector2 atlasOffset;
    int32_t atlasIndex = 0;

    FIELDS(EmojiConfigData, emojiId, atlasTilling, atlasOffset, atlasIndex)
};

/// Asset with all emojis that players can use in battles.
struct BattleEmojiDataConfig {
    std::vector<EmojiConfigData> emojiCfgList;

    EmojiConfigData& AddBattleEmojiData() { return emojiCfgList.emplace_back(); }

    FIELDS(BattleEmojiDataConfig, emojiCfgList)
};

}  // namespace Quillory
