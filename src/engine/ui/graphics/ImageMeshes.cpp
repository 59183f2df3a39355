#include "engine/ui/graphics/ImageMeshes.h"

namespace Quillory {

namespace {

/// The four lines that divide an image along one axis: its two edges, and the inner edges of its borders.
struct SliceLines {
    float position[4];
    float uv[4];

    SliceLines(const ImageMeshes& image, Axis axis) {
        const bool across = axis == Axis::Horizontal;
        float low = across ? image.border.x : image.border.y, high = across ? image.border.z : image.border.w;
        const float size = Along(image.rect.Size(), axis);
        if (const float both = low + high; both > size) {
            low *= size / both;
            high *= size / both;
        }
        position[0] = Along(image.rect.Min(), axis);
        position[3] = Along(image.rect.Max(), axis);
        position[1] = position[0] + low;
        position[2] = position[3] - high;
        uv[0] = Along(image.outerUV.Min(), axis);
        uv[1] = Along(image.innerUV.Min(), axis);
        uv[2] = Along(image.innerUV.Max(), axis);
        uv[3] = Along(image.outerUV.Max(), axis);
    }

    /// Calls `visit(from, to, uvFrom, uvTo, inner)` for the first border, each tile and the last border, unless they
    /// are empty.
    template <class Visitor>
    void ForEachTile(float tile, Visitor&& visit) const {
        if (position[1] > position[0]) visit(position[0], position[1], uv[0], uv[1], false);
        const float room = position[2] - position[1];
        tile = tile > 0 ? std::max(tile, room / ImageMeshes::kMaxTiles) : room;
        for (int i = 0; i < ImageMeshes::kMaxTiles && float(i) * tile < room - 0.001f; ++i) {
            const float from = float(i) * tile, size = std::min(tile, room - from);
            visit(position[1] + from, position[1] + from + size, uv[1], Lerp(uv[1], uv[2], size / tile), true);
        }
        if (position[3] > position[2]) visit(position[2], position[3], uv[2], uv[3], false);
    }
};

Vector2 PointAt(const Rect& rect, Vector2 part) {
    return rect.Min() + Scale(rect.Size(), part);
}

}  // namespace

void ImageMeshes::Simple(VertexStream& mesh) const {
    mesh.AddQuad(rect.Min(), rect.Max(), color, outerUV.Min(), outerUV.Max());
}

void ImageMeshes::Sliced(VertexStream& mesh, bool center) const {
    const SliceLines x(*this, Axis::Horizontal), y(*this, Axis::Vertical);
    for (int column = 0; column < 3; ++column) {
        for (int row = 0; row < 3; ++row) {
            if (!center && column == 1 && row == 1) continue;
            mesh.AddQuad({x.position[column], y.position[row]}, {x.position[column + 1], y.position[row + 1]}, color,
                         {x.uv[column], y.uv[row]}, {x.uv[column + 1], y.uv[row + 1]});
        }
    }
}

void ImageMeshes::Tiled(VertexStream& mesh, bool center) const {
    const SliceLines x(*this, Axis::Horizontal), y(*this, Axis::Vertical);
    x.ForEachTile(tile.x, [&](float left, float right, float u0, float u1, bool innerX) {
        y.ForEachTile(tile.y, [&](float bottom, float top, float v0, float v1, bool innerY) {
            if (center || !innerX || !innerY) mesh.AddQuad({left, bottom}, {right, top}, color, {u0, v0}, {u1, v1});
        });
    });
}

void ImageMeshes::Bar(VertexStream& mesh, Axis axis, bool fromEnd, float amount) const {
    Vector2 low{0, 0}, high{1, 1};
    Along(fromEnd ? low : high, axis) = fromEnd ? 1 - amount : amount;
    mesh.AddQuad(PointAt(rect, low), PointAt(rect, high), color, PointAt(outerUV, low), PointAt(outerUV, high));
}

void ImageMeshes::Radial(VertexStream& mesh, FillOrigin origin, bool clockwise, float amount) const {
    const auto add = [&](Vector2 part) {
        const Vector2 position = PointAt(rect, part);
        return mesh.AddVertex({position.x, position.y, 0}, color, PointAt(outerUV, part));
    };
    // Angles are in full turns, counterclockwise from the right. The corners are at odd multiples of 1/8.
    const float start = float(static_cast<int>(origin) - 1) / 4;
    const auto addOnOutline = [&](float part) {
        const float angle = (start + (clockwise ? -part : part)) * 2 * kPi;
        const Vector2 ray{std::cos(angle), std::sin(angle)};
        return add(Vector2{0.5f, 0.5f} + ray * (0.5f / std::max(std::abs(ray.x), std::abs(ray.y))));
    };
    const uint32_t middle = add({0.5f, 0.5f});
    uint32_t last = addOnOutline(0);
    for (float corner = 0.125f;; corner += 0.25f) {
        const uint32_t next = addOnOutline(std::min(corner, amount));
        mesh.AddTriangle(middle, clockwise ? last : next, clockwise ? next : last);
        last = next;
        if (corner >= amount) return;
    }
}

}  // namespace Quillory
