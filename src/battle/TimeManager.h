#pragma once

#include <cstdint>

namespace Quillory {

/// The server's clock and the step lengths of movement and sync; main thread only.
class TimeManager {
public:
    enum class NewSyncFixedUpdateMode { NormalMode = 0, SkillMode = 1 };

    /// Tells what the server's clock shows now, in milliseconds, at each login. From then on only elapsed time counts,
    /// so that a change of the device's clock moves no timer.
    static void SetServerTime(int64_t serverTime);
    /// The server's clock in milliseconds; the device's own until a server told its time.
    static int64_t GetServerTime();
    static int32_t GetServerTimeSec();

    /// The length of the server's logic frame in milliseconds.
    static int32_t GetServerLogicFrameDeltaTime() { return 66; }
    /// The fixed step in seconds, rounded to 0.01.
    static float LogicFrameDeltaTime();
    static float RenderFrameDeltaTime();
    /// The length in seconds of the frame for which all values are made that count in frames.
    static constexpr float kTunedFrame = 1.0f / 30;
    /// The clock of the fixed steps in seconds, rounded to the millisecond.
    static float GetSimulationTime();

    static NewSyncFixedUpdateMode GetLogicFrameMode() { return NewSyncFixedUpdateMode::NormalMode; }
    /// Movement tells here when a skill moves the player; the steps are as long as ever.
    static void ChangeLogicFrameTime(NewSyncFixedUpdateMode) {}

    /// Pauses or resumes the battle here and tells the battle service.
    static void PauseFightGame(bool pause);
    /// Pauses or resumes the battle here alone. False when nothing changed or no battle is loaded.
    static bool PauseFightGameClient(bool pause);
    /// The player is back after a broken link, with which the last word on a pause may have been lost.
    static void RepeatPause();
    /// For each frame in which something still asks the player or is shown to him, since the end of one pause ends all
    /// others too. Once the match is decided nothing holds it any more.
    static void KeepPaused(bool tellsServer);
};

}  // namespace Quillory
