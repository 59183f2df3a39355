#pragma once

#include <cstdint>

namespace Quillory {

/// Ends the frame statistics and sends them to the lobby service, along with the graphics settings. If `withLevel` is
/// true, also sends the monster mode's level.
void SendFpsToServer(int64_t battleId, bool withLevel = false);

}  // namespace Quillory
