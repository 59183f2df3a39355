#pragma once

#include <cstdint>

namespace Quillory {

/// Ends the frame statistics and sends them to the lobby service, along with the graphics settings. `withLevel` adds
/// the level of the monster mode.
void SendFpsToServer(int64_t battleId, bool withLevel = false);

}  // namespace Quillory
