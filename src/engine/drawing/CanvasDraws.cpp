/*
 * Appends canvas items to the plan and merges each run of neighbours that are drawn alike.
 * `AddCanvasItems` marks the writer, adds the run's meshes, and covers everything since the mark
 * with one draw. Items keep their order, as only neighbours are merged.
 */
#include "engine/drawing/CanvasDraws.h"

#include "engine/drawing/PlanWriter.h"
#include "engine/ui/Canvas.h"

namespace Quillory {

namespace {

void AddGraphicMesh(FramePlan& plan, const DrawItem& item) {
    const auto first = uint32_t(plan.vertices.size()), count = uint32_t(item.mesh->vertices.size());
    if (count == 0) return;
    for (const UIVertex& vertex : item.mesh->vertices) {
        plan.vertices.push_back({item.matrix.MultiplyPoint3x4(vertex.position),
                                 Color32::Of(vertex.color * item.color),
                                 {vertex.uv0, vertex.uv1, vertex.uv2, vertex.uv3}});
    }
    // Drops an incomplete last triangle: 7 indices become 6. With 4 vertices, index 9 becomes 3,
    // so it can't reach another item's vertices.
    for (const uint32_t index : std::span(item.mesh->indices).first(item.mesh->indices.size() / 3 * 3)) {
        plan.indices.push_back(first + std::min(index, count - 1));
    }
}

bool DrawnAlike(const DrawItem& a, const DrawItem& b) {
    return a.material == b.material && a.texture == b.texture && a.clip == b.clip;
}

}  // namespace

void AddCanvasItems(PlanWriter& writer, std::span<const DrawItem> items, const Canvas* root, float scale) {
    for (size_t i = 0; i < items.size();) {
        const DrawItem& first = items[i];
        const uint32_t mark = writer.Mark();
        // Materials A, A, B, A give three draws.
        for (; i < items.size() && DrawnAlike(items[i], first); ++i) AddGraphicMesh(writer.plan, items[i]);

        PlannedDraw draw{.range = writer.Since(mark), .material = first.material, .texture = first.texture};
        // Without a root, the item's clip rectangle is ignored.
        if (first.clip && root) {
            const Rect pixels = root->ToScreen(*first.clip);
            draw.clip = Rect::MinMax(pixels.Min() * scale, pixels.Max() * scale);
        }
        writer.Add(draw);
    }
}

}  // namespace Quillory
