#pragma once

#include "engine/drawing/RendererDraws.h"

namespace Quillory {

/// Adds a command list to the plan. Until the list sets a target, its commands draw into the target of the current
/// pass. Afterwards, the current pass has the same target and values as before.
void AddCommands(PlanWriter& writer, RendererDraws& renderers, const CommandList& list, const Eye& eye);

}  // namespace Quillory
