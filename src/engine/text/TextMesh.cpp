#include "engine/text/TextMesh.h"

#include "engine/render/materials/Sprite.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/SpriteSet.h"

namespace Quillory {

namespace {

/// Value of the distance field on the outline of a glyph.
constexpr float kGlyphEdge = 0.5f;
/// Value of `uv1.y` for letters that are completely filled, not just outlined. Higher than any value in the distance
/// field.
constexpr float kNoHole = 2;
/// How much to thicken letters if the font has no bold face, relative to the font size.
constexpr float kFalseBold = 0.013f;
/// Distance of an underline from the baseline, relative to the font size.
constexpr float kUnderlineDepth = 0.16f;
/// Thickness of an underline, relative to the font size.
constexpr float kUnderlineWidth = 0.065f;
constexpr float kItalicSlant = 0.2f;

/// Moves the edge of a letter outwards by `amount`, a fraction of the font size. The edge is a value of the distance
/// field, which decreases from the inside of the letter to the outside.
float ThickenedEdge(float edge, float amount) {
    constexpr float kChangePerFontSize = 0.5f * FontFace::kFieldSize / FontFace::kFieldSpread;
    constexpr float kOutermostEdge = kGlyphEdge - TextMesh::kMaxThickening * kChangePerFontSize;
    constexpr float kInnermostEdge = 0.9f;
    return std::clamp(edge - amount * kChangePerFontSize, kOutermostEdge, kInnermostEdge);
}

/// Images have no distance field, and therefore no edge in it.
bool IsImage(const UIVertex& vertex) {
    return vertex.uv1.x == 0;
}

void SetCorners(const Rect& rect, Vector2 uvMin, Vector2 uvMax, UIVertex (&corners)[4]) {
    for (int i = 0; i < 4; ++i) {
        const bool right = i >= 2, top = i == 1 || i == 2;
        corners[i].position = {right ? rect.XMax() : rect.x, top ? rect.YMax() : rect.y, 0};
        corners[i].uv0 = {right ? uvMax.x : uvMin.x, top ? uvMax.y : uvMin.y};
    }
}

/// Returns the character's colour. The label's alpha also applies to colours from tags.
Color ColorOf(const TextLayout& layout, const PlacedCharacter& character) {
    const Color& labelColor = layout.Settings().color;
    const std::optional<Color> tag = character.inlineSprite
                                         ? layout.Tags().sprites[character.sprite].color.value_or(Color::White())
                                         : layout.Tags().styles[character.style].color;
    return tag ? tag->WithAlpha(tag->a * labelColor.a) : labelColor;
}

void PlaceSprite(const TextLayout& layout, const PlacedCharacter& character, UIVertex (&corners)[4]) {
    const auto [bottom, top] = layout.Settings().sprites->SpanAt(character.size);
    const float width = (top - bottom) * SpriteSet::AspectOf(*character.inlineSprite) * layout.WidthFactor();
    const Vector2 corner = character.position + Vector2{(character.advance - width) / 2, bottom};
    const Rect uv = character.inlineSprite->UvRect();
    SetCorners({corner.x, corner.y, width, top - bottom}, uv.Min(), uv.Max(), corners);
}

/// Slants and thickens the quad of a glyph according to the character's style.
void ApplyStyle(const TextLayout& layout, const PlacedCharacter& character, UIVertex (&corners)[4]) {
    const bool isItalic = layout.Tags().styles[character.style].italic || IsItalic(layout.Settings().style);
    const float edge = ThickenedEdge(kGlyphEdge, character.glyph->thickened ? kFalseBold : 0);
    const float baseline = character.position.y;
    for (UIVertex& corner : corners) {
        // Slant the letter around a point above the baseline, so that its middle stays in place.
        if (isItalic) corner.position.x += (corner.position.y - baseline - character.size / 3) * kItalicSlant;
        // The shader fills the pixels whose value in the distance field is between these two: everything inside the
        // edge.
        corner.uv1 = {edge, kNoHole};
    }
}

/// Sets the corners of the quad that shows the character's glyph. Returns false if the glyph is invisible, or if the
/// atlas has no room for it.
bool PlaceGlyph(const TextLayout& layout, const PlacedCharacter& character, UIVertex (&corners)[4]) {
    const FontGlyph& glyph = *character.glyph;
    const GlyphAtlas::Slot* slot = glyph.face ? GlyphAtlas::Get().Prepare(*glyph.face, glyph.index) : nullptr;
    if (!slot) return false;
    // The atlas contains all glyphs at the same font size. `scaleY` and `scaleX` convert texels to the label's units.
    const FontFace::FieldBox& box = slot->box;
    const float scaleY = character.size / FontFace::kFieldSize, scaleX = scaleY * layout.WidthFactor();
    const Vector2 pen = character.position;
    const Rect rect{pen.x + box.left * scaleX, pen.y + (box.top - box.height) * scaleY, box.width * scaleX,
                    box.height * scaleY};
    // In the atlas, y points down.
    const Vector2 bottomLeft{float(slot->x), float(slot->y + box.height)};
    const Vector2 topRight{float(slot->x + box.width), float(slot->y)};
    SetCorners(rect, bottomLeft, topRight, corners);
    ApplyStyle(layout, character, corners);
    return true;
}

void AddUnderlines(const TextLayout& layout, const TextLine& line, VertexStream& mesh) {
    for (const PlacedCharacter& character : layout.Characters().subspan(line.first, line.end - line.first)) {
        // The width of the line doesn't include the spaces at which it was wrapped, so they aren't underlined.
        const float width = std::min(character.advance, line.origin.x + line.width - character.position.x);
        if (!layout.Tags().styles[character.style].underlined || width <= 0) continue;
        const Rect stroke{character.position.x, character.position.y - character.size * kUnderlineDepth, width,
                          std::max(character.size * kUnderlineWidth, 1.5f)};
        TextMesh::AddSolid(stroke, ColorOf(layout, character), mesh);
    }
}

}  // namespace

bool TextMesh::MakeQuad(const TextLayout& layout, const PlacedCharacter& character, UIVertex (&corners)[4]) {
    std::ranges::fill(corners, UIVertex{.position = {character.position.x, character.position.y, 0},
                                        .color = ColorOf(layout, character)});
    if (character.hidden) return false;
    if (!character.inlineSprite) return PlaceGlyph(layout, character, corners);
    PlaceSprite(layout, character, corners);
    return true;
}

void TextMesh::Add(const TextLayout& layout, VertexStream& mesh) {
    UIVertex corners[4];
    for (const PlacedCharacter& character : layout.Characters()) {
        if (MakeQuad(layout, character, corners)) mesh.AddQuad(corners);
    }
    for (const TextLine& line : layout.Lines()) AddUnderlines(layout, line, mesh);
}

void TextMesh::AddSolid(const Rect& rect, const Color& color, VertexStream& mesh) {
    UIVertex corners[4];
    std::ranges::fill(corners, UIVertex{.color = color, .uv1 = {kGlyphEdge, kNoHole}});
    SetCorners(rect, GlyphAtlas::kSolid, GlyphAtlas::kSolid, corners);
    mesh.AddQuad(corners);
}

void TextMesh::Thicken(float amount, VertexStream& mesh) {
    for (UIVertex& vertex : mesh.vertices) {
        if (vertex.uv1.x > 0) vertex.uv1.x = ThickenedEdge(vertex.uv1.x, amount);
    }
}

void TextMesh::AddOutline(float width, const Color& color, VertexStream& mesh) {
    const size_t vertexCount = mesh.vertices.size(), indexCount = mesh.indices.size();

    // Copy all vertices. The copies only fill the area from the new, wider edge (`uv1.x`) to the edge of the letter
    // (`uv1.y`).
    for (size_t i = 0; i < vertexCount; ++i) {
        UIVertex outline = mesh.vertices[i];
        const float letterEdge = outline.uv1.x;
        outline.color = color.WithAlpha(color.a * outline.color.a);
        outline.uv1 = {ThickenedEdge(letterEdge, width), letterEdge};
        mesh.vertices.push_back(outline);
    }

    // Also copy the triangles, except those of images, which have no outline.
    for (size_t i = 0; i + 3 <= indexCount; i += 3) {
        if (IsImage(mesh.vertices[mesh.indices[i]])) continue;
        for (size_t k = i; k < i + 3; ++k) mesh.indices.push_back(uint32_t(vertexCount + mesh.indices[k]));
    }

    // Move the outlines to the front of the list, so that they are drawn first.
    std::rotate(mesh.indices.begin(), mesh.indices.begin() + indexCount, mesh.indices.end());
}

}  // namespace Quillory
