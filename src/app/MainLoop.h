#pragma once

#include "app/Options.h"
#include "engine/device/window/Display.h"

namespace Quillory {

/// Opens a window or, for a screenshot without one, an invisible display. Returns null for a headless run without a
/// screenshot. Throws `Error` if a window is needed and there is no display.
std::unique_ptr<Display> OpenDisplay(const Options& options);

/// On the first start with a graphics card, selects the highest graphics quality, because the default looks blurred on
/// a large screen. Keeps the quality if one is already stored.
void ChooseFirstQuality();

/// Runs frames until the game or the user ends it. Then notifies the components, and releases everything. Returns the
/// program's exit code.
int RunMainLoop(const Options& options, std::unique_ptr<Display> display);

}  // namespace Quillory
