#pragma once

#include <optional>
#include <vector>

#include "engine/math/Rect.h"

namespace Quillory {

class Canvas;
class PlanWriter;
struct DrawItem;

/// Turns the graphics of canvases into few draws: those that are drawn alike become one. For that a graphic may go back
/// past others, masks too, where its box on the screen touches none of them.
class CanvasDraws {
public:
    explicit CanvasDraws(PlanWriter& writer) : mWriter(writer) {}

    /// `root` places the clip rectangles, and `scale` leads from the screen's pixels to those of the target.
    void Add(std::span<const DrawItem> items, const Canvas* root, float scale);
    /// Draws what was added since the last call into the current pass.
    void Flush();

private:
    struct Piece {
        const DrawItem* item;
        Rect box;
        uint32_t firstVertex;
        /// The one that the same draw shows next; -1 for none.
        int next = -1;
    };
    struct Draw {
        const DrawItem* item;
        std::optional<Rect> clip;
        int first, last;
        /// Around all its pieces.
        Rect box;
    };

    Rect AddVertices(const DrawItem& item);
    Draw* Joined(const DrawItem& item, const std::optional<Rect>& clip, const Rect& box);
    bool Touches(const Draw& draw, const Rect& box) const;

    PlanWriter& mWriter;
    std::vector<Piece> mPieces;
    std::vector<Draw> mDraws;
};

}  // namespace Quillory
