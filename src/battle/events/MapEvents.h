#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// When a player chooses where to land, or whom he follows there.
struct SelectorInfoChangeEvent {
    int32_t playerIndex = 0;
    /// 0 for nobody.
    int32_t followedIndex = 0;
    /// The number of the area, from 1; 0 for none.
    int32_t area = 0;

    EVENT_RECORD(Quillory_ECS_UI_SelectorInfoChange, (playerIndex, iParam), (followedIndex, iParam2), (area, iParam3))
};

/// When an air drop is announced, and once more when its box is there.
struct BattleRoyalePreCreateEvent {
    int32_t boxIndex = 0;
    /// Of its landing, in milliseconds of the server's clock; 0 once the box is there.
    int64_t time = 0;
    Vector3 place;

    EVENT_RECORD(Quillory_ECS_UI_BattleRoyalePreCreate, (boxIndex, iParam), (time, lParam), (place, position))
};

/// When the hat of the cowboy mode is announced.
struct CowHatPreCreateEvent {
    /// Of its coming, in milliseconds of the server's clock.
    int64_t time = 0;
    Vector3 place;

    EVENT_RECORD(Quillory_ECS_UI_CowHatPreCreate, (time, lParam), (place, position))
};

}  // namespace Quillory
