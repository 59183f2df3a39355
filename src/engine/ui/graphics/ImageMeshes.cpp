#include "engine/ui/graphics/ImageMeshes.h"

namespace Quillory {

namespace {

/// Part of an image along one axis: a border or a tile.
struct Tile {
    float from, to;
    float uvFrom, uvTo;
    bool isBorder;
};

/// The four lines that divide an image along one axis, from left to right or from bottom to top: its first edge, the
/// inner edges of its two borders, and its last edge.
struct SliceLines {
    float position[4];
    float uv[4];

    /// Calculates the positions of the four lines in the rectangle and in the texture, from its edges and borders.
    SliceLines(const ImageMeshes& image, Axis axis) {
        // Widths of the two borders. `image.border` contains the left, bottom, right and top one.
        const bool isHorizontal = axis == Axis::Horizontal;
        float low = isHorizontal ? image.border.x : image.border.y;
        float high = isHorizontal ? image.border.z : image.border.w;
        // If the image is too small for its borders, shrink them.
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

    /// Calls `visit` with a `Tile` for the first border, for each tile between the borders, and for the last border.
    /// Skips borders that are empty. If `tileSize` is 0 or less, a single tile fills the space between the borders.
    template <class Visitor>
    void ForEachTile(float tileSize, Visitor&& visit) const {
        const auto& [start, innerStart, innerEnd, end] = position;
        const auto& [uvStart, uvInnerStart, uvInnerEnd, uvEnd] = uv;
        if (innerStart > start) visit(Tile{start, innerStart, uvStart, uvInnerStart, /*isBorder=*/true});

        const float room = innerEnd - innerStart;
        tileSize = tileSize > 0 ? std::max(tileSize, room / ImageMeshes::kMaxTiles) : room;
        // Ignore a remainder that is only a rounding error.
        constexpr float kMinRemainder = 0.001f;
        for (int i = 0; i < ImageMeshes::kMaxTiles && float(i) * tileSize < room - kMinRemainder; ++i) {
            // The last tile is cut off if it doesn't fit.
            const float offset = float(i) * tileSize, size = std::min(tileSize, room - offset);
            const float from = innerStart + offset;
            const float uvTo = Lerp(uvInnerStart, uvInnerEnd, size / tileSize);
            visit(Tile{from, from + size, uvInnerStart, uvTo, /*isBorder=*/false});
        }

        if (end > innerEnd) visit(Tile{innerEnd, end, uvInnerEnd, uvEnd, /*isBorder=*/true});
    }
};

/// Returns a point in the rectangle. `part` is (0, 0) for the bottom left corner, and (1, 1) for the top right one.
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
    const SliceLines columns(*this, Axis::Horizontal), rows(*this, Axis::Vertical);
    columns.ForEachTile(tile.x, [&](const Tile& x) {
        rows.ForEachTile(tile.y, [&](const Tile& y) {
            const bool isCenter = !x.isBorder && !y.isBorder;
            if (isCenter && !center) return;
            mesh.AddQuad({x.from, y.from}, {x.to, y.to}, color, {x.uvFrom, y.uvFrom}, {x.uvTo, y.uvTo});
        });
    });
}

void ImageMeshes::Bar(VertexStream& mesh, Axis axis, bool fromEnd, float amount) const {
    Vector2 low{0, 0}, high{1, 1};
    Along(fromEnd ? low : high, axis) = fromEnd ? 1 - amount : amount;
    mesh.AddQuad(PointAt(rect, low), PointAt(rect, high), color, PointAt(outerUV, low), PointAt(outerUV, high));
}

void ImageMeshes::Radial(VertexStream& mesh, FillOrigin origin, bool clockwise, float amount) const {
    constexpr Vector2 kMiddle{0.5f, 0.5f};
    // Adds a vertex, and returns its index. `part` is the vertex's position, as in `PointAt`.
    const auto add = [&](Vector2 part) {
        const Vector2 position = PointAt(rect, part);
        return mesh.AddVertex({position.x, position.y, 0}, color, PointAt(outerUV, part));
    };

    // Angles are in full turns, counterclockwise from the right. `FillOrigin` lists the edges in this direction, but
    // starts at the bottom, a quarter turn before the right.
    const float startAngle = float(static_cast<int>(origin) - 1) / 4;
    // Adds the vertex at which a ray from the middle meets the outline of the image. `turn` is the ray's angle from the
    // start of the sector.
    const auto addOnOutline = [&](float turn) {
        const float angle = (startAngle + (clockwise ? -turn : turn)) * 2 * kPi;
        const Vector2 ray{std::cos(angle), std::sin(angle)};
        // The outline is 0.5 away from the middle, horizontally or vertically, whichever the ray reaches first.
        return add(kMiddle + ray * (0.5f / std::max(std::abs(ray.x), std::abs(ray.y))));
    };

    // Add a triangle from the start to the first corner, then from corner to corner, and finally to the sector's end.
    // From the middle of an edge, the first corner is 1/8 turn away.
    const uint32_t middle = add(kMiddle);
    uint32_t last = addOnOutline(0);
    float corner = 0.125f;
    bool isComplete = false;
    while (!isComplete) {
        isComplete = corner >= amount;
        const uint32_t next = addOnOutline(isComplete ? amount : corner);
        // Keep the corners of the triangle in clockwise order.
        mesh.AddTriangle(middle, clockwise ? last : next, clockwise ? next : last);
        last = next;
        corner += 0.25f;
    }
}

}  // namespace Quillory
