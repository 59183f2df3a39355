#pragma once

#include <string>
#include <vector>

namespace Quillory {

/// Checks the installed content, instead of starting the game: loads every asset with the game's own classes, and
/// follows the asset paths in their fields. Returns one line for each fault. Ignores downloaded files.
std::vector<std::string> CheckContent();

}  // namespace Quillory
