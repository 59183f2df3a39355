#pragma once

#include <string>

namespace Quillory {

struct Vector3;

/// Puts the windows of the monster mode at a position, as while the player watches another.
void MoveIngameWindowsOutScreen(const Vector3& movePosition);
/// Hides the windows of a battle, and destroys none of them.
void DestroyIngameWindows();
/// Whether the window must not take the focus during the tutorial.
bool IsWindowCanNotFocus(const std::string& wndname, const std::string& stepname);

/// Opens the tip on the player's age. It needs no window manager, and throws `Error` without its bundle or template.
void OpenAgeTipWindow();
void DestroyAgeTipWindow();

}  // namespace Quillory
