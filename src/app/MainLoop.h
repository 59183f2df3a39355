#pragma once

#include "app/Options.h"
#include "engine/device/window/Display.h"

namespace Quillory {

/// None for a headless run without a screenshot. Throws `Error` when a window is needed and cannot be had.
std::unique_ptr<Display> OpenDisplay(const Options& options);

/// Runs frames until the game or its user ends it, then tells the components and releases everything. Gives the
/// program's exit code.
int RunMainLoop(const Options& options, std::unique_ptr<Display> display);

}  // namespace Quillory
