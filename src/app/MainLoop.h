#pragma once

#include "app/Options.h"
#include "engine/device/window/Display.h"

namespace Quillory {

/// Opens the game's window. Returns null in a headless run, and throws `Error` if the window can't be opened. If a
/// screenshot was requested, returns an offscreen display instead.
std::unique_ptr<Display> OpenDisplay(const Options& options);

/// On the first start with a graphics card, selects the highest graphics quality, because the default looks blurred on
/// a large screen. Keeps a quality that is already stored.
void ChooseFirstQuality();

/// Runs frames until the game quits or the user ends the program. Then notifies the components, and releases
/// everything. Returns the program's exit code.
int RunMainLoop(const Options& options, std::unique_ptr<Display> display);

}  // namespace Quillory
