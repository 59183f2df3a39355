#pragma once

#include <cstdint>

namespace Quillory {

/// Asks the battle service to leave the room, and in the monster mode to give the game up.
void SendExitRoom();
void SendQuitGame();
/// Tells the lobby service how smoothly the battle ran, and measures the ping to it.
void ReportFight(int64_t room, bool withLevel);

}  // namespace Quillory
