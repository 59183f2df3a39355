#pragma once

#include <span>

namespace Quillory {

class Canvas;
class PlanWriter;
struct DrawItem;

/// Adds graphics to the current pass; neighbours that are drawn alike become one draw. `root` places their clip
/// rectangles, and `scale` leads from the screen's pixels to those of the target.
void AddCanvasItems(PlanWriter& writer, std::span<const DrawItem> items, const Canvas* root, float scale);

}  // namespace Quillory
