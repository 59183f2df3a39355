#pragma once

#include <cstdint>
#include <string>

namespace Quillory {

/// A text of the battle in the player's language.
std::string IngameText(const std::string& key);
/// Has the HUD show that text as a hint for new players.
void ShowGuideTip(const std::string& key);
/// Shows the text of an `EErrorMsgCode`, in place of one that is still shown.
void ShowErrorTip(int32_t code);

}  // namespace Quillory
