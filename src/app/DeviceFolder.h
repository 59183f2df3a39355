#pragma once

#include <string>

namespace Quillory {

/// Claims the folder for the game's data on this device. The game deletes folders there and runs downloaded scripts, so
/// nothing else may use it. The folder must be new, be empty, or contain the game's marker file. Denies access to other
/// users and, until the end of this run, to other games. Returns an empty string on success, otherwise the reason for
/// the refusal.
std::string ClaimDeviceFolder(const std::string& path);

}  // namespace Quillory
