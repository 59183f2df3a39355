#pragma once

#include "engine/drawing/RendererDrawCalls.h"

namespace Quillory {

class Camera;
class Canvas;
struct DrawItem;

/// Everything that is visible to a camera, or all overlay canvases, in drawing order. Opaque entries come first, sorted
/// by queue, then from front to back. Transparent entries follow, sorted by sorting layer, order and queue, then from
/// back to front.
class DrawQueue {
public:
    /// Sort key. Entries are compared by the first member in which they differ.
    struct Rank {
        bool isTransparent = false;
        int sortingLayer = 0;
        int sortingOrder = 0;
        int queue = 0;
        /// Distance from the eye. Negative for transparent entries, so that the farthest one is drawn first.
        float depth = 0;
        int64_t creationOrder = 0;

        auto operator<=>(const Rank&) const = default;
    };

    struct Entry {
        /// The renderer, with the slot and material to draw. Null if the entry is a canvas.
        const Renderer* renderer = nullptr;
        size_t slot = 0;
        const Material* material = nullptr;
        const Bounds* bounds = nullptr;
        /// The root canvas that contains `items`. Null if the entry is a renderer.
        const Canvas* canvas = nullptr;
        std::span<const DrawItem> items;
        Rank rank;
    };

    DrawQueue(PlanWriter& writer, RendererDrawCalls& renderers) : mWriter(writer), mRenderers(renderers) {}

    /// Collects the renderers that passed the camera's culling, and the canvases that the camera sees.
    void Gather(const Camera& camera, const Eye& eye);
    void GatherOverlays();

    std::span<const Entry> Opaque() const { return std::span(mEntries).first(mOpaque); }
    std::span<const Entry> Transparent() const { return std::span(mEntries).subspan(mOpaque); }
    /// Returns whether a canvas covers the camera's whole image.
    bool HasScreenCanvas() const { return mHasScreenCanvas; }

private:
    /// Adds an entry for each material slot of the renderers that passed the camera's culling.
    void AddRenderers(const Camera& camera, const Eye& eye);
    /// Adds the canvases in the world, and those that cover the camera's image.
    void AddCanvases(const Camera& camera, const Eye& eye);
    /// Adds the canvas's items. `layers` has one bit for each layer; items on other layers are skipped. `depth` is the
    /// canvas's distance from the eye.
    void AddCanvas(Canvas& root, uint32_t layers, float depth);
    void Sort();

    PlanWriter& mWriter;
    RendererDrawCalls& mRenderers;
    std::vector<Entry> mEntries;
    size_t mOpaque = 0;
    bool mHasScreenCanvas = false;
};

}  // namespace Quillory
