#pragma once

#include <string>

namespace Quillory {

/// The game deletes folders in its folder on the device, so that folder must be its own: one with its mark, or a new or
/// empty one, which gets the mark and is closed to other users. Gives the reason of a refusal, or an empty text.
std::string ClaimDeviceFolder(const std::string& path);

}  // namespace Quillory
