#pragma once

#include <optional>

#include "engine/math/Matrix4x4.h"
#include "engine/math/Rect.h"
#include "engine/ui/VertexStream.h"

namespace Quillory {

class Graphic;
class Material;
class Texture;

/// One draw call of a canvas. Its pointers are valid until the scene changes.
struct DrawItem {
    const Graphic* graphic = nullptr;
    /// Triangles to draw. Never null or empty.
    const VertexStream* mesh = nullptr;
    /// Transforms the mesh to world space or, for an overlay canvas, to screen pixels from the bottom left.
    Matrix4x4 matrix;
    /// Material to draw with. Never null. For a graphic inside a stencil mask, this is a copy of the graphic's
    /// material.
    const Material* material = nullptr;
    /// Texture to draw with; null for plain white.
    const Texture* texture = nullptr;
    /// Whether the texture repeats beyond its edges. Otherwise, it is clamped.
    bool repeats = false;
    /// Multiplies the vertex colours. Combines the draw colour, the tint, and the alpha of all canvas groups that
    /// contain the graphic.
    Color color{1, 1, 1, 1};
    /// Clipping rectangle in the units of the root canvas. `Canvas::ToScreen` converts it to pixels.
    std::optional<Rect> clip;
    /// Object layer of the canvas. Cameras compare it with their culling mask.
    int layer = 0;
    /// Rank of the canvas's sorting layer. Renderers in the scene can use this and `sortingOrder` to appear between two
    /// canvases.
    int sortingLayer = 0;
    int sortingOrder = 0;
};

}  // namespace Quillory
