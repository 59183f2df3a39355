#pragma once

#include <cstdint>

namespace Quillory {

/// The match clock. Updated by the clock window, and read by other windows.
struct TimeInfoModel {
    /// Start and end of the round (server time in milliseconds).
    int64_t StartTime = 0, EndTime = 0;
    bool SceneRunning = false;
    /// The countdown starts when `CountDownTime` seconds remain. `RedRestTime` is meant for a warning, but currently
    /// unused.
    int32_t RedRestTime = 0, CountDownTime = 0;
    /// How far the clock of the battle's room is ahead of `TimeManager::GetServerTime()`, in milliseconds.
    int32_t DeltaTime = 0;
    bool SceneStart = false;
    /// To win in some modes, a team must reach a certain score and then stay in the lead for some time. `DropRushtime`
    /// is the number of seconds left until it wins; 0 if no such countdown is running.
    int32_t DropRushtime = 0;
    /// `VictoryLeftsTime` is the number of seconds until the round ends. When it reaches `VictoryRushTime`, the final
    /// countdown appears.
    int32_t VictoryRushTime = 0, VictoryLeftsTime = 0;

    void SetSceneRunning(bool running) { SceneRunning = running; }
    void SetStartTime(int64_t time) { StartTime = time; }
    void SetEndTime(int64_t time) { EndTime = time; }
    void SetSceneStart(bool started) { SceneStart = started; }
    void SetDropRushtime(int32_t seconds) { DropRushtime = seconds; }
    void SetVictoryLeftTime(int32_t seconds) { VictoryLeftsTime = seconds; }
};

}  // namespace Quillory
