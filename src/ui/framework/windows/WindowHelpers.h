#pragma once

#include <string>

namespace Quillory {

struct Vector3;

namespace Util {

/// Puts the windows of the monster mode at that position, as while the player watches another.
void MoveIngameWindowsOutScreen(const Vector3& movePosition);
/// Only hides them.
void DestroyIngameWindows();
/// Whether the window must not take the focus during the tutorial.
bool IsWindowCanNotFocus(const std::string& wndname, const std::string& stepname);

/// Needs no window manager. Throws `Error` without its bundle or template.
void OpenAgeTipWindow();
void DestroyAgeTipWindow();

}  // namespace Util

}  // namespace Quillory
