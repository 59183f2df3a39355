#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// When somebody says a phrase.
struct UsePhraseEvent {
    /// A row of Phrase.
    int32_t phraseId = 0;
    int64_t senderIndex = 0;
    /// The actors whom its text names.
    int32_t firstActor = 0, secondActor = 0;
    /// The place that it marks; the origin for none.
    Vector3 mark;

    EVENT_RECORD(Quillory_ECS_UI_UsePhrase, (phraseId, iParam), (senderIndex, lParam), (firstActor, iParam2),
                 (secondActor, iParam3), (mark, position))
};

/// When somebody shows an emoji.
struct UseEmojiEvent {
    /// A row of FaceInfos.
    int32_t emojiId = 0;
    int32_t senderIndex = 0;

    EVENT_RECORD(Quillory_ECS_UI_UseEmoji, (emojiId, iParam), (senderIndex, iParam2))
};

}  // namespace Quillory
