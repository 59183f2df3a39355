#pragma once

#include <cstdint>

namespace Quillory {

/// Asks the battle service to take the player out of the room.
void SendExitRoom();
/// Tells the battle service that the player gives up.
void SendQuitGame();
/// Reports the battle's frame rates to the lobby service, and measures the ping to it. `withLevel` adds the level of
/// the monster mode to the report.
void ReportFrameRateAndPing(int64_t room, bool withLevel);

}  // namespace Quillory
