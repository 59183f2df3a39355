#pragma once

#include <vector>

#include "ui/hud/common/PooledUIObject.h"

namespace Quillory {

class Image;

/// Draws lines that divide a bar into steps, whose size is set in the game config. `max` is the bar's maximum value.
/// The lines are removed when the returned list is destroyed.
std::vector<PooledUIObject> CreateDivideLine(Image* bar, int32_t max);

}  // namespace Quillory
