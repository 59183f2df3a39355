#pragma once

#include <cstdint>

namespace Quillory {

/// Functions for the server's clock, for the duration of frames and fixed steps, and for pausing the battle. Main
/// thread only.
class TimeManager {
public:
    enum class NewSyncFixedUpdateMode { NormalMode = 0, SkillMode = 1 };

    /// Sets the server's current time in milliseconds. Called at each login. From then on, only elapsed time is added,
    /// so that changing the device's clock doesn't affect any timers.
    static void SetServerTime(int64_t serverTime);
    /// Returns the server's time in milliseconds, or the device's time before the first login.
    static int64_t GetServerTime();
    static int32_t GetServerTimeSec();

    /// Returns the length of the server's logic frame in milliseconds.
    static int32_t GetServerLogicFrameDeltaTime() { return 66; }
    /// Returns the length of the fixed step in seconds, rounded to 0.01.
    static float LogicFrameDeltaTime();
    static float RenderFrameDeltaTime();
    /// Some tuning values are given in frames or per frame. They refer to frames of this length, in seconds.
    static constexpr float kReferenceFrame = 1.0f / 30;
    /// Returns the time of the current fixed step in seconds, rounded to milliseconds.
    static float GetSimulationTime();

    static NewSyncFixedUpdateMode GetLogicFrameMode() { return NewSyncFixedUpdateMode::NormalMode; }
    /// Called when a skill takes over or releases the player's movement. Does nothing, because the fixed step always
    /// has the same length.
    static void ChangeLogicFrameTime(NewSyncFixedUpdateMode) {}

    /// Pauses or resumes the battle and notifies the server.
    static void PauseFightGame(bool pause);
    /// Pauses or resumes the battle without notifying the server. Returns false if nothing has changed.
    static bool PauseFightGameClient(bool pause);
    /// Called after a reconnect. Sends the pause state again, because the last message about it may have been lost.
    static void ResendPause();
    /// Pauses the battle again if another window has resumed it. A window calls this each frame if the battle must stay
    /// paused while the window is open. Does nothing once the match has been decided.
    static void KeepPaused(bool notifiesServer);
};

}  // namespace Quillory
