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
    /// Adds a quad for each corner, and repeats the edges and the centre at their original size. Leaves out the centre
    /// if `center` is false.
    void Tiled(VertexStream& mesh, bool center) const;
    /// Shows a fraction of the image, starting at its left or lower end or, if `fromEnd` is true, at the other end.
    void Bar(VertexStream& mesh, Axis axis, bool fromEnd, float amount) const;
    /// Shows a sector of the image. `amount` is the sector's angle in full turns, and must be above 0. The sector
    /// starts at the middle of the edge `origin`.
    void Radial(VertexStream& mesh, FillOrigin origin, bool clockwise, float amount) const;
};

}  // namespace Quillory
