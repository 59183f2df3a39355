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

float ThickenedEdge(float edge, float fontSizes) {
    constexpr float kPerFontSize = 0.5f * FontFace::kFieldSize / FontFace::kFieldSpread;
    return std::clamp(edge - fontSizes * kPerFontSize, kGlyphEdge - TextMesh::kMaxThickening * kPerFontSize, 0.9f);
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

bool PlaceGlyph(const TextLayout& layout, const PlacedCharacter& character, UIVertex (&corners)[4]) {
    const FontGlyph& glyph = *character.glyph;
    const GlyphAtlas::Slot* slot = glyph.face ? GlyphAtlas::Get().Prepare(*glyph.face, glyph.index) : nullptr;
    if (!slot) return false;
    const FontFace::FieldBox& box = slot->box;
    const float up = character.size / FontFace::kFieldSize, across = up * layout.WidthFactor();
    const Vector2 pen = character.position;
    SetCorners({pen.x + box.left * across, pen.y + (box.top - box.height) * up, box.width * across, box.height * up},
               {float(slot->x), float(slot->y + box.height)}, {float(slot->x + box.width), float(slot->y)}, corners);
    const bool italic = layout.Tags().styles[character.style].italic || IsItalic(layout.Settings().style);
    for (UIVertex& corner : corners) {
        if (italic) corner.position.x += (corner.position.y - pen.y - character.size / 3) * kItalicSlant;
        corner.uv1 = {ThickenedEdge(kGlyphEdge, glyph.thickened ? kFalseBold : 0), kNoHole};
    }
    return true;
}

void AddUnderlines(const TextLayout& layout, const TextLine& line, VertexStream& mesh) {
    for (const PlacedCharacter& character : layout.Characters().subspan(line.first, line.end - line.first)) {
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
    const size_t vertices = mesh.vertices.size(), indices = mesh.indices.size();
    for (size_t i = 0; i < vertices; ++i) {
        UIVertex rim = mesh.vertices[i];
        rim.color = color.WithAlpha(color.a * rim.color.a);
        rim.uv1 = {ThickenedEdge(rim.uv1.x, width), rim.uv1.x};
        mesh.vertices.push_back(rim);
    }
    for (size_t i = 0; i + 3 <= indices; i += 3) {
        if (mesh.vertices[mesh.indices[i]].uv1.x == 0) continue;
        for (size_t k = i; k < i + 3; ++k) mesh.indices.push_back(uint32_t(vertices + mesh.indices[k]));
    }
    std::rotate(mesh.indices.begin(), mesh.indices.begin() + indices, mesh.indices.end());
}

}  // namespace Quillory
