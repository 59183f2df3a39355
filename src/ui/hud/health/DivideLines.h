#pragma once

#include <vector>

#include "ui/hud/common/HudPiece.h"

namespace Quillory {

class Image;

/// Draws the lines that divide a bar of this maximum into the steps of the game config; they last as long as the list.
std::vector<HudPiece> CreateDivideLine(Image* bar, int32_t max);

}  // namespace Quillory
