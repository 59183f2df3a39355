#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised when a player sends a quick phrase.
struct UsePhraseEvent {
    /// Row ID in the table Phrase.
    int32_t phraseId = 0;
    int64_t senderIndex = 0;
    /// Indices of the actors that the phrase mentions.
    int32_t firstActor = 0, secondActor = 0;
    /// Players can send a phrase together with a position, which is then marked in the scene. The origin if the sender
    /// hasn't marked a position.
    Vector3 mark;

    EVENT_RECORD(Quillory_ECS_UI_UsePhrase, (phraseId, iParam), (senderIndex, lParam), (firstActor, iParam2),
                 (secondActor, iParam3), (mark, position))
};

/// Raised when a player sends an emoji.
struct UseEmojiEvent {
    /// Row ID in the table FaceInfos.
    int32_t emojiId = 0;
    int32_t senderIndex = 0;

    EVENT_RECORD(Quillory_ECS_UI_UseEmoji, (emojiId, iParam), (senderIndex, iParam2))
};

}  // namespace Quillory
