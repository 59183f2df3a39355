#pragma once

#include <vector>

#include "ui/hud/common/HudPiece.h"

namespace Quillory {

class Image;

/// Draws lines that divide a bar into steps. The game config sets the size of the steps. `max` is the maximum value of
/// the bar. The lines are removed when the returned list is destroyed.
std::vector<HudPiece> CreateDivideLine(Image* bar, int32_t max);

}  // namespace Quillory
