#pragma once

#include "app/Options.h"
#include "engine/device/window/Display.h"

namespace Quillory {

/// Opens the game's window. Returns null in a headless run, and throws `Error` if the window can't be opened. But if a
/// screenshot was requested, returns an offscreen display in both of these cases.
std::unique_ptr<Display> OpenDisplay(const Options& options);

/// Selects the highest graphics quality if the computer has a graphics card, and no quality has been stored yet. The
/// default quality would look blurred on a large screen.
void ChooseInitialQuality();

/// Runs frames until the game quits or the user ends the program. Then notifies the components, and releases
/// everything. Returns the program's exit code.
int RunMainLoop(const Options& options, std::unique_ptr<Display> display);

}  // namespace Quillory
