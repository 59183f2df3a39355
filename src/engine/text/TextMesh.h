#pragma once

#include "engine/text/TextLayout.h"
#include "engine/ui/VertexStream.h"

namespace Quillory {

/// Creates quads for the text shaders. If `uv1.x` of a vertex is 0, the quad shows the main texture. Otherwise, `uv0`
/// is a texel position in the glyph atlas, and pixels are filled where the distance field is between `uv1.x` and
/// `uv1.y`.
class TextMesh {
public:
    /// Sets the corners in the order bottom left, top left, top right, bottom right. For an invisible character,
    /// returns false and sets them all to the pen's position.
    static bool MakeQuad(const TextLayout& layout, const PlacedCharacter& character, UIVertex (&corners)[4]);
    /// Adds quads for all glyphs, sprites and underlines.
    static void Add(const TextLayout& layout, VertexStream& mesh);
    static void AddSolid(const Rect& rect, const Color& color, VertexStream& mesh);

    /// Thickens the letters by `amount`, a fraction of the font size.
    static void Thicken(float amount, VertexStream& mesh);
    /// Adds outlines behind all letters, so that no outline covers a neighbouring letter. `width` is a fraction of the
    /// font size.
    static void AddOutline(float width, const Color& color, VertexStream& mesh);
    /// Upper limit for the sum of thickening and outline, as a fraction of the font size.
    static constexpr float kMaxThickening = 0.135f;
};

}  // namespace Quillory
