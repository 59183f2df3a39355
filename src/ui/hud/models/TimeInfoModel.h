#pragma once

#include <cstdint>

namespace Quillory {

/// The clock of the match; the timer's window writes it, others read it.
struct TimeInfoModel {
    /// The start and the end of the round, in milliseconds of the server's clock.
    int64_t StartTime = 0, EndTime = 0;
    bool SceneRunning = false;
    /// How many seconds are left when a warning is due, which no window reads, and when the count-down begins.
    int32_t RedRestTime = 0, CountDownTime = 0;
    /// Milliseconds by which this round corrects the server's clock.
    int32_t DeltaTime = 0;
    bool SceneStart = false;
    /// The seconds that are left of the rush hour; 0 for none.
    int32_t DropRushtime = 0;
    /// Seconds ahead of the end at which the count-down to victory shows, and those that are left.
    int32_t VictoryRushTime = 0, VictoryLeftsTime = 0;

    void SetSceneRunning(bool running) { SceneRunning = running; }
    void SetStartTime(int64_t time) { StartTime = time; }
    void SetEndTime(int64_t time) { EndTime = time; }
    void SetSceneStart(bool started) { SceneStart = started; }
    void SetDropRushtime(int32_t seconds) { DropRushtime = seconds; }
    void SetVictoryLeftTime(int32_t seconds) { VictoryLeftsTime = seconds; }
};

}  // namespace Quillory
