#pragma once

#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// Creates meshes that show a sprite in a rectangle.
struct ImageMeshes {
    /// Maximum number of tiles along an axis. If there would be more, larger tiles are used.
    static constexpr int kMaxTiles = 128;

    Rect rect;
    Color color;
    Rect outerUV{0, 0, 1, 1};
    Rect innerUV{0, 0, 1, 1};
    /// Width of the left, bottom, right and top borders, in units of the rectangle.
    Vector4 border;
    /// Size of the sprite without its borders, in units of the rectangle.
    Vector2 tile;

    void Simple(VertexStream& mesh) const;
    /// Adds a quad for each of the nine parts of the image (eight if `center` is false), column by column from left to
    /// right, and from bottom to top. Includes quads that have no area.
    void Sliced(VertexStream& mesh, bool center) const;
    void Tiled(VertexStream& mesh, bool center) const;
    void Bar(VertexStream& mesh, Axis axis, bool fromEnd, float amount) const;
    void Radial(VertexStream& mesh, FillOrigin origin, bool clockwise, float amount) const;
};

}  // namespace Quillory
