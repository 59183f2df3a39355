#pragma once

#include "engine/text/TextLayout.h"
#include "engine/ui/VertexStream.h"

namespace Quillory {

/// Creates quads for the text shaders. If `uv1.x` of a vertex is 0, it shows the main texture. Otherwise, `uv0` is a
/// texel of the glyph atlas, and pixels are filled where the distance field is above `uv1.x`, but not above `uv1.y`.
class TextMesh {
public:
    /// Sets the corners in the order bottom left, top left, top right, bottom right. For an invisible character,
    /// returns false and sets them all to the pen's position.
    static bool MakeQuad(const TextLayout& layout, const PlacedCharacter& character, UIVertex (&corners)[4]);
    /// Adds quads for all glyphs, sprites and underlines.
    static void Add(const TextLayout& layout, VertexStream& mesh);
    static void AddSolid(const Rect& rect, const Color& color, VertexStream& mesh);

    /// Thickens the letters by a fraction of the font size.
    static void Thicken(float amount, VertexStream& mesh);
    /// Adds outlines below all letters, so that none covers the next letter. `width` is a fraction of the font size.
    static void AddOutline(float width, const Color& color, VertexStream& mesh);
    /// Upper limit for thickening and outline together, as a fraction of the font size.
    static constexpr float kMaxThickening = 0.135f;
};

}  // namespace Quillory
