#include "engine/drawing/DrawQueue.h"

#include "engine/render/Camera.h"
#include "engine/render/SortingLayers.h"
#include "engine/ui/Canvas.h"

namespace Quillory {

void DrawQueue::Gather(const Camera& camera, const Eye& eye) {
    mEntries.clear();
    AddRenderers(camera, eye);
    AddCanvases(camera, eye);
    Sort();
}

static DrawQueue::Rank RankOf(const DrawQueue::Entry& entry, int queue, const Eye& eye) {
    const Renderer& renderer = *entry.renderer;
    const Bounds& bounds = *entry.bounds;
    // IDs are assigned in the order of creation. The slots of a renderer follow each other.
    const int64_t creationOrder = (int64_t(renderer.InstanceId()) << 20) + int64_t(entry.slot);
    if (queue <= Material::kLastOpaqueQueue) {
        // Sort each object by its far side, so that the ground is drawn after the objects on it.
        const Vector3 farSide = bounds.center + eye.Forward() * bounds.extents.Length();
        return {.isTransparent = false, .queue = queue, .depth = eye.Depth(farSide), .creationOrder = creationOrder};
    }
    return {.isTransparent = true,
            .sortingLayer = SortingLayers::Rank(renderer.sortingLayer),
            .sortingOrder = renderer.sortingOrder,
            .queue = queue,
            .depth = -eye.Depth(bounds.center),
            .creationOrder = creationOrder};
}

void DrawQueue::AddRenderers(const Camera& camera, const Eye& eye) {
    for (const auto& [reference, bounds] : camera.Visible()) {
        const Renderer* renderer = reference.Get();
        if (!renderer || !renderer->IsActiveAndEnabled()) continue;
        for (size_t slot = 0; slot < RendererDrawCalls::SlotCount(*renderer); ++slot) {
            const Material& material = mRenderers.MaterialOf(*renderer, slot);
            const int queue = mWriter.QueueOf(material);
            // Most particle systems are empty, such as those of muzzle flashes. Don't skip them earlier: the lines
            // above load their materials, which would otherwise delay the frame with the first particles.
            if (renderer->IsEmpty()) continue;
            Entry& entry = mEntries.emplace_back(
                Entry{.renderer = renderer, .slot = slot, .material = &material, .bounds = &bounds});
            entry.rank = RankOf(entry, queue, eye);
        }
    }
}

void DrawQueue::AddCanvases(const Camera& camera, const Eye& eye) {
    mHasScreenCanvas = false;
    for (Canvas* root : Canvas::Roots()) {
        const RenderMode mode = root->GetRenderMode();
        const bool coversImage = mode == RenderMode::Camera && root->WorldCamera() == &camera;
        if (coversImage || mode == RenderMode::World) {
            AddCanvas(*root, camera.cullingMask, eye.Depth(root->GetTransform().Position()));
        }
        mHasScreenCanvas |= coversImage;
    }
}

void DrawQueue::GatherOverlays() {
    mEntries.clear();
    for (Canvas* root : Canvas::Roots()) {
        const bool isCameraDisabled = root->WorldCamera() && !root->WorldCamera()->Enabled();
        if (root->GetRenderMode() != RenderMode::Overlay || isCameraDisabled) continue;
        constexpr uint32_t kAllLayers = ~0u;
        AddCanvas(*root, kAllLayers, /*depth=*/0);
    }
    Sort();
}

void DrawQueue::AddCanvas(Canvas& root, uint32_t layers, float depth) {
    // Add one entry for each series of items that are on the same layer and are sorted together.
    const auto rankOf = [](const DrawItem& item) {
        return std::tuple(item.layer, item.sortingLayer, item.sortingOrder);
    };
    std::span<const DrawItem> items = root.DrawList();
    while (!items.empty()) {
        const DrawItem& first = items.front();
        size_t count = 1;
        while (count < items.size() && rankOf(items[count]) == rankOf(first)) ++count;
        const bool isVisible = layers >> first.layer & 1;
        if (isVisible) {
            // Draw the canvas after all renderers that otherwise have the same rank.
            const int64_t creationOrder = (int64_t(1) << 60) + int64_t(mEntries.size());
            mEntries.push_back({.canvas = &root,
                                .items = items.first(count),
                                .rank = {.isTransparent = true,
                                         .sortingLayer = first.sortingLayer,
                                         .sortingOrder = first.sortingOrder,
                                         .queue = Material::kTransparentQueue,
                                         .depth = -depth,
                                         .creationOrder = creationOrder}});
        }
        items = items.subspan(count);
    }
}

void DrawQueue::Sort() {
    std::sort(mEntries.begin(), mEntries.end(), [](const Entry& a, const Entry& b) { return a.rank < b.rank; });
    mOpaque = size_t(std::ranges::count_if(mEntries, [](const Entry& entry) { return !entry.rank.isTransparent; }));
}

}  // namespace Quillory
