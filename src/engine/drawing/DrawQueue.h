#pragma once

#include "engine/drawing/RendererDraws.h"

namespace Quillory {

class Camera;
class Canvas;
struct DrawItem;

/// What one picture shows, in the order of drawing: the opaque by queue and from the front to the back, then the
/// transparent by sorting layer, order and queue, and from the back to the front.
class DrawQueue {
public:
    struct Entry {
        /// Either this with its slot and material,
        const Renderer* renderer = nullptr;
        size_t slot = 0;
        const Material* material = nullptr;
        const Bounds* bounds = nullptr;
        /// or graphics of this root canvas that sort as one.
        const Canvas* canvas = nullptr;
        std::span<const DrawItem> items;
        /// Transparent, sorting layer, order, queue, depth, age.
        std::tuple<bool, int, int, int, float, int64_t> rank;
    };

    DrawQueue(PlanWriter& writer, RendererDraws& renderers) : mWriter(writer), mRenderers(renderers) {}

    /// What the camera's culling has found, and the canvases that it sees.
    void Gather(const Camera& camera, const Eye& eye);
    void GatherOverlays();

    std::span<const Entry> Opaque() const { return std::span(mEntries).first(mOpaque); }
    std::span<const Entry> Transparent() const { return std::span(mEntries).subspan(mOpaque); }
    /// Whether there is a canvas that fills the camera's picture.
    bool HasScreenCanvas() const { return mScreenCanvas; }

private:
    void AddCanvas(Canvas& root, uint32_t layers, float depth);
    void Sort();

    PlanWriter& mWriter;
    RendererDraws& mRenderers;
    std::vector<Entry> mEntries;
    size_t mOpaque = 0;
    bool mScreenCanvas = false;
};

}  // namespace Quillory
