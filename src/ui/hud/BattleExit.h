#pragma once

#include <cstdint>

namespace Quillory {

/// Asks the battle server to remove the player from the room.
void SendExitRoom();
/// Notifies the battle server that the player has given up.
void SendQuitGame();
/// Reports the battle's frame rates to the lobby server, and measures the ping to it. If `withLevel` is true, the
/// report includes the monster mode's level.
void ReportFrameRateAndPing(int64_t room, bool withLevel);

}  // namespace Quillory
