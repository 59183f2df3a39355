#pragma once

#include "engine/drawing/RendererDraws.h"

namespace Quillory {

/// Adds the steps of a command list to the plan. It begins with the target and the values of the current pass, which
/// also stand for a target of none, and a pass with them is current afterwards.
void AddCommands(PlanWriter& writer, RendererDraws& renderers, const CommandList& list, const Eye& eye);

}  // namespace Quillory
