#pragma once

#include <cstdint>

namespace Quillory {

/// Stops measuring the frame rate, and sends the results and the graphics settings to the lobby server. If `withLevel`
/// is true, also sends the monster mode's level.
void SendFpsToServer(int64_t battleId, bool withLevel = false);

}  // namespace Quillory
