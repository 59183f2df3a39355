#include "engine/drawing/CanvasDrawCalls.h"

#include "engine/drawing/PlanWriter.h"
#include "engine/ui/Canvas.h"

namespace Quillory {

namespace {

/// Used for graphics on all canvases except overlays: their position on the screen isn't calculated, so they count as
/// overlapping everything.
constexpr Rect kEverywhere{-1e9f, -1e9f, 2e9f, 2e9f};

Rect Around(const Rect& a, const Rect& b) {
    return Rect::MinMax({std::min(a.x, b.x), std::min(a.y, b.y)},
                        {std::max(a.XMax(), b.XMax()), std::max(a.YMax(), b.YMax())});
}

/// Returns the item's clip rectangle in pixels of the target. Empty if the item isn't clipped.
std::optional<Rect> ClipInPixels(const DrawItem& item, const Canvas* root, float scale) {
    if (!item.clip || !root) return std::nullopt;
    const Rect onScreen = root->ToScreen(*item.clip);
    return Rect::MinMax(onScreen.Min() * scale, onScreen.Max() * scale);
}

}  // namespace

void CanvasDrawCalls::Add(std::span<const DrawItem> items, const Canvas* root, float scale) {
    // Items without a canvas are drawn like those of an overlay.
    const bool isOverlay = !root || root->GetRenderMode() == RenderMode::Overlay;
    const std::optional<Rect>* lastClip = nullptr;
    std::optional<Rect> clipInPixels;
    for (const DrawItem& item : items) {
        if (item.mesh->vertices.empty()) continue;
        // Neighbouring items usually have the same clip rectangle. Only convert it if it has changed.
        if (!lastClip || *lastClip != item.clip) clipInPixels = ClipInPixels(item, root, scale);
        lastClip = &item.clip;

        const auto firstVertex = uint32_t(mWriter.plan.vertices.size());
        const Rect vertexBox = AddVertices(item);
        // The area that the item covers on the screen. Only the vertices of overlays are in screen pixels.
        const Rect box = isOverlay ? vertexBox : kEverywhere;

        // Add the item to an existing draw call if possible. The pieces of a draw call form a linked list.
        const int newPiece = int(mPieces.size());
        if (Draw* draw = MatchingDraw(item, clipInPixels, box)) {
            draw->box = Around(draw->box, box);
            mPieces[draw->last].next = newPiece;
            draw->last = newPiece;
        } else {
            mDraws.push_back({.item = &item, .clip = clipInPixels, .first = newPiece, .last = newPiece, .box = box});
        }
        mPieces.push_back({.item = &item, .box = box, .firstVertex = firstVertex});
    }
}

/// Adds the item's vertices to the `FramePlan`. Returns their bounding box.
Rect CanvasDrawCalls::AddVertices(const DrawItem& item) {
    constexpr float kFar = std::numeric_limits<float>::max();
    Vector2 low{kFar, kFar}, high{-kFar, -kFar};
    std::vector<FrameVertex>& vertices = mWriter.plan.vertices;
    const size_t firstVertex = vertices.size();
    vertices.resize(firstVertex + item.mesh->vertices.size());
    FrameVertex* next = vertices.data() + firstVertex;
    // Only convert a colour if it differs from the previous vertex: neighbouring vertices usually have the same colour.
    const Color* lastColor = nullptr;
    Color32 bytes;
    for (const UIVertex& vertex : item.mesh->vertices) {
        const Vector3 position = item.matrix.MultiplyPoint3x4(vertex.position);
        low = {std::min(low.x, position.x), std::min(low.y, position.y)};
        high = {std::max(high.x, position.x), std::max(high.y, position.y)};
        if (!lastColor || *lastColor != vertex.color) bytes = Color32::Of(vertex.color * item.color);
        lastColor = &vertex.color;
        *next++ = {position, bytes, {vertex.uv0, vertex.uv1, vertex.uv2, vertex.uv3}};
    }
    return Rect::MinMax(low, high);
}

/// Returns the draw call that the item can be added to: the last one with the same material, texture and clip
/// rectangle. Null if there is none, or if a later draw call overlaps the item.
CanvasDrawCalls::Draw* CanvasDrawCalls::MatchingDraw(const DrawItem& item, const std::optional<Rect>& clip,
                                                     const Rect& box) {
    for (size_t i = mDraws.size(); i-- > 0;) {
        Draw& draw = mDraws[i];
        if (draw.item->material == item.material && draw.item->texture == item.texture &&
            draw.item->repeats == item.repeats && draw.clip == clip) {
            return &draw;
        }
        if (OverlapsAny(draw, box)) return nullptr;
    }
    return nullptr;
}

bool CanvasDrawCalls::OverlapsAny(const Draw& draw, const Rect& box) const {
    if (!draw.box.Overlaps(box)) return false;
    for (int i = draw.first; i >= 0; i = mPieces[i].next) {
        if (mPieces[i].box.Overlaps(box)) return true;
    }
    return false;
}

void CanvasDrawCalls::Flush() {
    std::vector<uint32_t>& indices = mWriter.plan.indices;
    for (const Draw& draw : mDraws) {
        const uint32_t mark = mWriter.Mark();
        for (int i = draw.first; i >= 0; i = mPieces[i].next) {
            const Piece& piece = mPieces[i];
            const VertexStream& mesh = *piece.item->mesh;
            // The mesh may contain invalid indices or an incomplete triangle at the end.
            const auto lastVertex = uint32_t(mesh.vertices.size() - 1);
            const size_t count = mesh.indices.size() / 3 * 3;
            indices.resize(indices.size() + count);
            std::transform(mesh.indices.begin(), mesh.indices.begin() + count, indices.end() - count,
                           [&](uint32_t index) { return piece.firstVertex + std::min(index, lastVertex); });
        }
        mWriter.Add({.range = mWriter.Since(mark),
                     .material = draw.item->material,
                     .texture = draw.item->texture,
                     .repeats = draw.item->repeats,
                     .clip = draw.clip});
    }
    mPieces.clear();
    mDraws.clear();
}

}  // namespace Quillory
