#pragma once

#include <string>
#include <vector>

namespace Quillory {

/// Loads all installed assets with the game's own classes, and follows the asset paths in their fields. Returns one
/// line for each fault. Called instead of starting the game. Ignores downloaded files.
std::vector<std::string> CheckContent();

}  // namespace Quillory
