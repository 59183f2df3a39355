#pragma once

#include <cstdint>

namespace Quillory {

/// Ends the sample of the frames, and tells the lobby service its figures with the graphics settings.
void SendFpsToServer(int64_t battleId);

}  // namespace Quillory
