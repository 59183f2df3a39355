#pragma once

#include <string>

namespace Quillory {

/// A text of the battle in the player's language.
std::string IngameText(const std::string& key);
/// Has the HUD show that text as a hint for new players.
void ShowGuideTip(const std::string& key);

}  // namespace Quillory
