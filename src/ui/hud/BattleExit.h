#pragma once

#include <cstdint>

namespace Quillory {

/// Asks the battle service to remove the player from the room.
void SendExitRoom();
/// Tells the battle service that the player gives up.
void SendQuitGame();
/// Reports the battle's frame rates to the lobby service, and measures the ping to it. If `withLevel` is true, the
/// report includes the monster mode's level.
void ReportFrameRateAndPing(int64_t room, bool withLevel);

}  // namespace Quillory
