#pragma once

#include <string>

namespace Quillory {

/// The game deletes folders in its folder on the device and runs what lies there, so that folder must be its own: one
/// with its mark, or a new or empty one, which gets the mark. It is closed to other users, and for this run to other
/// games. Gives the reason of a refusal, or an empty text.
std::string ClaimDeviceFolder(const std::string& path);

}  // namespace Quillory
