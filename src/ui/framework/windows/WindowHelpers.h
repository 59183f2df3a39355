#pragma once

#include <string>

namespace Quillory {

struct Vector3;

/// Moves the monster mode's windows to a position, for example off the screen while the player is spectating.
void MoveIngameWindowsOutScreen(const Vector3& movePosition);
/// Hides the battle windows. Despite its name, doesn't destroy them.
void DestroyIngameWindows();
/// Returns whether the window must not get the focus during the tutorial.
bool IsWindowCanNotFocus(const std::string& wndname, const std::string& stepname);

/// Shows the notice about the game's age rating. Works without a window manager. Throws `Error` if the bundle or the
/// object template is missing.
void OpenAgeTipWindow();
void DestroyAgeTipWindow();

}  // namespace Quillory
