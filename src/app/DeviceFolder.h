#pragma once

#include <string>

namespace Quillory {

/// The game deletes folders in its folder on the device, so that folder must be its own: a new or empty one, which is
/// marked, or one with the mark. Gives the reason of a refusal, or an empty text.
std::string ClaimDeviceFolder(const std::string& path);

}  // namespace Quillory
