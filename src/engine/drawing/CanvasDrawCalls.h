#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/math/Rect.h"

namespace Quillory {

class Canvas;
class PlanWriter;
struct DrawItem;

/// Batches the graphics of canvases into as few draw calls as possible. Graphics with the same material, texture and
/// clip rectangle share a draw call. This may change the order, even across masks, but never between graphics whose
/// bounding boxes on the screen overlap.
class CanvasDrawCalls {
public:
    explicit CanvasDrawCalls(PlanWriter& writer) : mWriter(writer) {}

    /// The items' clip rectangles are in the local space of the canvas `root`. `scale` converts screen pixels to pixels
    /// of the target.
    void Add(std::span<const DrawItem> items, const Canvas* root, float scale);
    /// Adds draw calls to the current pass, for all items that were added since the last `Flush`.
    void Flush();

private:
    struct Piece {
        const DrawItem* item;
        Rect box;
        uint32_t firstVertex;
        /// Index of the next piece in the same draw call; -1 if this is the last one.
        int next = -1;
    };
    struct Draw {
        const DrawItem* item;
        std::optional<Rect> clip;
        int first, last;
        /// Bounding box of all pieces.
        Rect box;
    };

    Rect AddVertices(const DrawItem& item);
    Draw* MatchingDraw(const DrawItem& item, const std::optional<Rect>& clip, const Rect& box);
    bool OverlapsAny(const Draw& draw, const Rect& box) const;

    PlanWriter& mWriter;
    std::vector<Piece> mPieces;
    std::vector<Draw> mDraws;
};

}  // namespace Quillory
