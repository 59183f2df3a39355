#include "engine/drawing/DrawQueue.h"

#include "engine/render/Camera.h"
#include "engine/render/SortingLayers.h"
#include "engine/ui/Canvas.h"

namespace Quillory {

void DrawQueue::Gather(const Camera& camera, const Eye& eye) {
    mEntries.clear();
    for (const auto& [kept, bounds] : camera.Visible()) {
        const Renderer* renderer = kept.Get();
        if (!renderer || !renderer->IsActiveAndEnabled()) continue;
        for (size_t slot = 0; slot < RendererDrawCalls::SlotCount(*renderer); ++slot) {
            const Material& material = mRenderers.MaterialOf(*renderer, slot);
            const int queue = mWriter.QueueOf(material);
            const int64_t creationOrder = (int64_t(renderer->InstanceId()) << 20) + int64_t(slot);
            Entry& entry = mEntries.emplace_back(Entry{renderer, slot, &material, &bounds});
            if (queue <= Material::kLastOpaqueQueue) {
                // Sort each object by its far side, so that the ground is drawn after the objects on it.
                entry.rank = {
                    false,        0, 0, queue, eye.Depth(bounds.center + eye.Forward() * bounds.extents.Length()),
                    creationOrder};
            } else {
                const int layer = SortingLayers::Rank(renderer->sortingLayer);
                entry.rank = {true, layer, renderer->sortingOrder, queue, -eye.Depth(bounds.center), creationOrder};
            }
        }
    }
    mScreenCanvas = false;
    for (Canvas* root : Canvas::Roots()) {
        const RenderMode mode = root->GetRenderMode();
        const bool fills = mode == RenderMode::Camera && root->WorldCamera() == &camera;
        if (fills || mode == RenderMode::World) {
            AddCanvas(*root, camera.cullingMask, eye.Depth(root->GetTransform().Position()));
        }
        mScreenCanvas |= fills;
    }
    Sort();
}

void DrawQueue::GatherOverlays() {
    mEntries.clear();
    for (Canvas* root : Canvas::Roots()) {
        const bool switchedOff = root->WorldCamera() && !root->WorldCamera()->Enabled();
        if (root->GetRenderMode() == RenderMode::Overlay && !switchedOff) AddCanvas(*root, ~0u, 0);
    }
    Sort();
}

void DrawQueue::AddCanvas(Canvas& root, uint32_t layers, float depth) {
    const auto rankOf = [](const DrawItem& item) {
        return std::tuple(item.layer, item.sortingLayer, item.sortingOrder);
    };
    for (std::span<const DrawItem> items = root.DrawList(); !items.empty();) {
        const DrawItem& first = items.front();
        size_t count = 1;
        while (count < items.size() && rankOf(items[count]) == rankOf(first)) ++count;
        if (layers >> first.layer & 1) {
            // Draw the canvas after all renderers that otherwise have the same rank.
            const int64_t creationOrder = (int64_t(1) << 60) + int64_t(mEntries.size());
            mEntries.push_back({.canvas = &root,
                                .items = items.first(count),
                                .rank = {true, first.sortingLayer, first.sortingOrder, Material::kTransparentQueue,
                                         -depth, creationOrder}});
        }
        items = items.subspan(count);
    }
}

void DrawQueue::Sort() {
    std::sort(mEntries.begin(), mEntries.end(), [](const Entry& a, const Entry& b) { return a.rank < b.rank; });
    mOpaque = size_t(std::ranges::count_if(mEntries, [](const Entry& entry) { return !std::get<0>(entry.rank); }));
}

}  // namespace Quillory
