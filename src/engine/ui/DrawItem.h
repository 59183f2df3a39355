#pragma once

#include <optional>

#include "engine/math/Matrix4x4.h"
#include "engine/math/Rect.h"
#include "engine/ui/VertexStream.h"

namespace Quillory {

class Graphic;
class Material;
class Texture;

/// One draw of a canvas. Its pointers hold until the scene changes.
struct DrawItem {
    const Graphic* graphic = nullptr;
    /// Never empty.
    const VertexStream* mesh = nullptr;
    /// From the mesh into the world, which for an overlay canvas is the screen in pixels from the bottom left.
    Matrix4x4 matrix;
    /// Never none; below a stencil mask, the variant.
    const Material* material = nullptr;
    /// None is white.
    const Texture* texture = nullptr;
    /// Else the texture ends at its edges.
    bool repeats = false;
    /// Multiplies the vertices' colours: draw colour, tint, and the alpha of the groups above.
    Color color{1, 1, 1, 1};
    /// In the units of the root canvas's rectangle; `Canvas::ToScreen` gives its pixels.
    std::optional<Rect> clip;
    /// That of the object which carries the graphic's sorting canvas, for the cameras' masks.
    int layer = 0;
    /// The rank of the sorting layer, and the order in it: for what is drawn between two canvases.
    int sortingLayer = 0;
    int sortingOrder = 0;
};

}  // namespace Quillory
