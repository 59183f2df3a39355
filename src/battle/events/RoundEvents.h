#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

// All times are milliseconds of the server's clock.

/// When the server tells the match's times.
struct SceneStartEvent {
    int64_t startTime = 0, endTime = 0;

    EVENT_RECORD(Quillory_ECS_UI_SceneStart, (endTime, lParam), (startTime, lParam2))
};

/// At the start of a round of the monster mode. `Quillory_ECS_UI_RoundReadyStartNotify` tells the same of the wait
/// ahead of it, without a start.
struct RoundStartNotifyEvent {
    enum class Phase : int32_t { None, Ready, Running };

    /// From 1.
    int32_t round = 0;
    /// For scripts; the game goes by the event.
    Phase phase = Phase::None;
    int64_t startTime = 0, endTime = 0;

    EVENT_RECORD(Quillory_ECS_UI_RoundStartNotify, (round, iParam), (phase, iParam2), (endTime, lParam),
                 (startTime, lParam2))
};

/// At each kick-off.
struct FootBallRoundStartEvent {
    /// From 1.
    int32_t round = 0;
    int64_t endTime = 0;

    EVENT_RECORD(Quillory_ECS_UI_FootBallRoundStart, (round, iParam), (endTime, lParam))
};

/// When a camp reaches the winning score, which it then has to hold for a while, or loses it.
struct RushHourEvent {
    bool isCounting = false;
    int32_t camp = 0;
    int64_t startTime = 0;

    EVENT_RECORD(Quillory_ECS_UI_RushHour, (isCounting, bParam), (camp, iParam), (startTime, lParam))
};

/// The same in the fishing mode, once the opening is over.
struct DropRushTimeEvent {
    /// How long the camp has to hold it; 0 when it has lost it.
    int32_t seconds = 0;
    /// For scripts; the game shows none.
    std::string text;

    EVENT_RECORD(Quillory_ECS_UI_DropRushTime, (seconds, iParam), (text, sParam))
};

}  // namespace Quillory
