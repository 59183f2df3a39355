#pragma once

#include <cstdint>
#include <string>

namespace Quillory {

/// Returns the battle text with this key in the player's language.
std::string IngameText(const std::string& key);
/// Shows the text with this key on the HUD, as a hint for new players.
void ShowGuideTip(const std::string& key);
/// Shows the text for an `EErrorMsgCode`. Replaces an error tip that is still visible.
void ShowErrorTip(int32_t code);

}  // namespace Quillory
