#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

// All start and end times in this file are server times in milliseconds.

/// Raised when the server sends the start and end times of the match.
struct SceneStartEvent {
    int64_t startTime = 0, endTime = 0;

    EVENT_RECORD(Quillory_ECS_UI_SceneStart, (endTime, lParam), (startTime, lParam2))
};

/// Raised when a round starts in the monster mode. Before that, at the beginning of the waiting period,
/// `Quillory_ECS_UI_RoundReadyStartNotify` is raised. It has no `startTime`, and its `endTime` is the end of that
/// period.
struct RoundStartNotifyEvent {
    enum class Phase : int32_t { None, Ready, Running };

    /// Number of the round, starting at 1.
    int32_t round = 0;
    /// Only used by scripts. The game itself distinguishes the phases by the event.
    Phase phase = Phase::None;
    int64_t startTime = 0, endTime = 0;

    EVENT_RECORD(Quillory_ECS_UI_RoundStartNotify, (round, iParam), (phase, iParam2), (endTime, lParam),
                 (startTime, lParam2))
};

/// Raised at each kick-off.
struct FootBallRoundStartEvent {
    /// Number of the round, starting at 1.
    int32_t round = 0;
    int64_t endTime = 0;

    EVENT_RECORD(Quillory_ECS_UI_FootBallRoundStart, (round, iParam), (endTime, lParam))
};

/// Raised when a camp reaches the winning score, which it must then hold for a while, and when it loses that score
/// again.
struct RushHourEvent {
    bool isCounting = false;
    int32_t camp = 0;
    int64_t startTime = 0;

    EVENT_RECORD(Quillory_ECS_UI_RushHour, (isCounting, bParam), (camp, iParam), (startTime, lParam))
};

/// Raised together with `RushHourEvent` in the fishing mode, but not during the opening sequence.
struct DropRushTimeEvent {
    /// Seconds for which the camp has to hold the winning score; 0 if it no longer has that score.
    int32_t seconds = 0;
    /// For scripts only. The game doesn't show it.
    std::string text;

    EVENT_RECORD(Quillory_ECS_UI_DropRushTime, (seconds, iParam), (text, sParam))
};

}  // namespace Quillory
