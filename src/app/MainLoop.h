#pragma once

#include "app/Options.h"

namespace Quillory {

/// Runs frames until the game or its user ends it, then tells the components and releases everything. Gives the
/// program's exit code.
int RunMainLoop(const Options& options);

}  // namespace Quillory
