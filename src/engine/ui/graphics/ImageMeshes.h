#pragma once

#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// A sprite as it is laid over a rectangle, and the meshes that this gives.
struct ImageMeshes {
    /// Beyond so many along an axis, tiles grow.
    static constexpr int kMostTiles = 128;

    Rect rect;
    Color color;
    Rect outerUV{0, 0, 1, 1};
    Rect innerUV{0, 0, 1, 1};
    /// Left, bottom, right, top, in the rectangle's units.
    Vector4 border;
    /// The sprite without its border, in the same.
    Vector2 tile;

    void Simple(VertexStream& mesh) const;
    /// Column after column from the left, each from the bottom; also the quads without an area.
    void Sliced(VertexStream& mesh, bool center) const;
    void Tiled(VertexStream& mesh, bool center) const;
    void Bar(VertexStream& mesh, Axis axis, bool fromEnd, float amount) const;
    void Radial(VertexStream& mesh, FillOrigin origin, bool clockwise, float amount) const;
};

}  // namespace Quillory
