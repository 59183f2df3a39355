#pragma once

#include "engine/text/TextLayout.h"
#include "engine/ui/VertexStream.h"

namespace Quillory {

/// Quads for the text shaders. A vertex whose `uv1.x` is 0 shows the main texture. For any other, `uv0` is texels of
/// the glyph atlas, and it covers where the distance field is above `uv1.x` and not above `uv1.y`.
class TextMesh {
public:
    /// Bottom left, top left, top right, bottom right. False, and four corners at the pen, for what shows nothing.
    static bool MakeQuad(const TextLayout& layout, const PlacedCharacter& character, UIVertex (&corners)[4]);
    /// All that shows: glyphs, sprites and underlines.
    static void Add(const TextLayout& layout, VertexStream& mesh);
    static void AddSolid(const Rect& rect, const Color& color, VertexStream& mesh);

    /// Both take a part of the font size, and give no more than `kReach` together.
    static void Thicken(float amount, VertexStream& mesh);
    /// The outlines are drawn first, so that none covers the letter beside it.
    static void AddOutline(float width, const Color& color, VertexStream& mesh);
    static constexpr float kReach = 0.135f;
};

}  // namespace Quillory
