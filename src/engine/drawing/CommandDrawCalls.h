#pragma once

#include "engine/drawing/RendererDrawCalls.h"

namespace Quillory {

/// Adds the passes and draw calls of a command list to the `FramePlan`. Until the list sets a target, its commands draw
/// into the target of the current pass. After the list, drawing continues with the target and values of the earlier
/// pass.
void AddCommands(PlanWriter& writer, RendererDrawCalls& renderers, const CommandList& list, const Eye& eye);

}  // namespace Quillory
