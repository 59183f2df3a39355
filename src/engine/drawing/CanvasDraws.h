#pragma once

#include <optional>
#include <vector>

#include "engine/math/Rect.h"

namespace Quillory {

class Canvas;
class PlanWriter;
struct DrawItem;

/// Combines the graphics of canvases into as few draws as possible: graphics with the same material, texture and clip
/// rectangle share a draw. Graphics may therefore be drawn out of order, even before masks, but only if their boxes on
/// the screen touch none of the graphics in between.
class CanvasDraws {
public:
    explicit CanvasDraws(PlanWriter& writer) : mWriter(writer) {}

    /// The items' clip rectangles are in the space of the canvas `root`. `scale` converts pixels of the screen to
    /// pixels of the target.
    void Add(std::span<const DrawItem> items, const Canvas* root, float scale);
    /// Adds the draws for everything since the last call. They become part of the current pass.
    void Flush();

private:
    struct Piece {
        const DrawItem* item;
        Rect box;
        uint32_t firstVertex;
        /// Index of the next piece in the same draw; -1 for none.
        int next = -1;
    };
    struct Draw {
        const DrawItem* item;
        std::optional<Rect> clip;
        int first, last;
        /// Box around all pieces.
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
