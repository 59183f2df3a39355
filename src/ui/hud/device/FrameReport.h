#pragma once

#include <cstdint>

namespace Quillory {

/// Ends the sample of the frames, and tells the lobby service its figures with the graphics settings; for the
/// monster mode also with its level.
void SendFpsToServer(int64_t battleId, bool withLevel = false);

}  // namespace Quillory
