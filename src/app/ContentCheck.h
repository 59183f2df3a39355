#pragma once

#include <string>
#include <vector>

namespace Quillory {

/// Reads every installed asset with the game's own classes, and follows the asset paths in their fields. One line for
/// each fault. In place of a start of the game; nothing that was downloaded counts.
std::vector<std::string> CheckContent();

}  // namespace Quillory
