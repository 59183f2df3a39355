#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

// All start and end times in this file are server times in milliseconds.

/// Raised when the server sends the start and end times of the match.
struct SceneStartEvent {
    int64_t startTime = 0, endTime = 0;

    EVENT_RECORD(Quillory_ECS_UI_SceneStart, (endTime, lParam), (startTime, lParam2))
};

/// Raised when a round starts in the monster mode.
///
/// Before each round, there is a countdown. When the countdown starts, `Quillory_ECS_UI_RoundReadyStartNotify` is
/// raised with the same values, except that `startTime` is 0, and `endTime` is the end of the countdown.
struct RoundStartNotifyEvent {
    enum class Phase : int32_t { None, Ready, Running };

    /// Number of the round, starting at 1.
    int32_t round = 0;
    /// Whether the players are still waiting (`Ready`), or the round has started (`Running`). Only used by scripts.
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

/// To win, a camp must reach a certain score, and then hold it until a countdown ends. Raised when the countdown
/// starts, and when it is cancelled because the camp no longer has that score.
struct RushHourEvent {
    bool isCounting = false;
    int32_t camp = 0;
    int64_t startTime = 0;

    EVENT_RECORD(Quillory_ECS_UI_RushHour, (isCounting, bParam), (camp, iParam), (startTime, lParam))
};

/// Raised after each `RushHourEvent` in the fishing mode, except during the opening sequence.
struct DropRushTimeEvent {
    /// Seconds for which the camp must hold the winning score. 0 if the countdown was cancelled.
    int32_t seconds = 0;
    /// Only used by scripts.
    std::string text;

    EVENT_RECORD(Quillory_ECS_UI_DropRushTime, (seconds, iParam), (text, sParam))
};

}  // namespace Quillory
