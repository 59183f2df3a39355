#include <numbers>

#include "engine/scene/ComponentClass.h"
#include "engine/ui/MeshEffect.h"

namespace Quillory {

namespace {

/// Clips the graphic on this object to an ellipse, approximated by a polygon with `EdgeCount` edges.
class CircleClip final : public MeshEffect {
public:
    FIELDS(CircleClip, EdgeCount)

    /// Cuts the graphic to a polygon with `EdgeCount` edges, which looks like an ellipse.
    void ModifyMesh(VertexStream& mesh) override {
        if (mesh.vertices.empty()) return;
        const Rect box = BoundsOf(mesh, [](const UIVertex& vertex) {
            return Vector2{vertex.position.x, vertex.position.y};
        });
        const Rect uvBox = BoundsOf(mesh, [](const UIVertex& vertex) { return vertex.uv0; });
        const Color color = mesh.vertices.front().color;
        // Adds a vertex at a position relative to the middle of the graphic. 0.5 is the distance to its edges.
        const auto addVertex = [&](Vector2 fromMiddle) {
            const Vector2 position = box.Center() + Scale(box.Size(), fromMiddle);
            const Vector2 uv = uvBox.Center() + Scale(uvBox.Size(), fromMiddle);
            mesh.AddVertex({position.x, position.y, 0}, color, uv);
        };

        // Replace the mesh with one vertex in the middle and a ring of vertices around it.
        mesh.Clear();
        addVertex({});
        const uint32_t edges = std::clamp(EdgeCount, 1, 10'000);
        for (uint32_t edge = 0; edge < edges; ++edge) {
            const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(edge) / static_cast<float>(edges);
            addVertex(Vector2{std::cos(angle), std::sin(angle)} * 0.5f);
        }
        // Each triangle connects the middle with two neighbours on the ring. The last one closes the ring.
        for (uint32_t edge = 1; edge <= edges; ++edge) mesh.AddTriangle(0, edge, edge % edges + 1);
    }

private:
    static Rect BoundsOf(const VertexStream& mesh, Vector2 (*point)(const UIVertex&)) {
        Vector2 low = point(mesh.vertices.front()), high = low;
        for (const UIVertex& vertex : mesh.vertices) {
            low = {std::min(low.x, point(vertex).x), std::min(low.y, point(vertex).y)};
            high = {std::max(high.x, point(vertex).x), std::max(high.y, point(vertex).y)};
        }
        return Rect::MinMax(low, high);
    }

    int EdgeCount = 16;
};

}  // namespace

REGISTER_COMPONENT(CircleClip)

}  // namespace Quillory
