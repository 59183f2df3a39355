#pragma once

#include "engine/drawing/RendererDraws.h"

namespace Quillory {

/// Adds the steps of a command list to the plan. The list starts with the target and values of the current pass, and
/// uses that target wherever it specifies none. Afterwards, a pass with the same target and values is current again.
void AddCommands(PlanWriter& writer, RendererDraws& renderers, const CommandList& list, const Eye& eye);

}  // namespace Quillory
