#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised when a player chooses a landing area, or chooses another player to follow.
struct SelectorInfoChangeEvent {
    int32_t playerIndex = 0;
    /// Index of the player to follow, or 0.
    int32_t followedIndex = 0;
    /// Number of the landing area, starting at 1. 0 if none is chosen.
    int32_t area = 0;

    EVENT_RECORD(Quillory_ECS_UI_SelectorInfoChange, (playerIndex, iParam), (followedIndex, iParam2), (area, iParam3))
};

/// Raised when an air drop is announced, and again when its box has appeared.
struct BattleRoyalePreCreateEvent {
    int32_t boxIndex = 0;
    /// Server time in milliseconds at which the air drop lands. 0 once its box has appeared.
    int64_t time = 0;
    Vector3 position;

    EVENT_RECORD(Quillory_ECS_UI_BattleRoyalePreCreate, (boxIndex, iParam), (time, lParam), (position, position))
};

/// Raised when the cowboy mode announces where and when the hat will appear.
struct CowHatPreCreateEvent {
    /// Server time in milliseconds at which the cowboy hat appears.
    int64_t time = 0;
    Vector3 position;

    EVENT_RECORD(Quillory_ECS_UI_CowHatPreCreate, (time, lParam), (position, position))
};

}  // namespace Quillory
