#include "engine/text/TextGenerator.h"

#include "engine/text/TextMesh.h"

namespace Quillory {

void TextGenerator::Populate(std::string_view text, const TextSettings& settings) {
    TextLayout& layout = TextLayout::Scratch();
    layout.Build(text, settings);
    Populate(layout);
}

void TextGenerator::Populate(const TextLayout& layout) {
    mVertices.clear();
    mCharacters.clear();
    UIVertex corners[4];
    for (const TextLine& line : layout.Lines()) {
        for (const PlacedCharacter& character : layout.Characters().subspan(line.first, line.end - line.first)) {
            AddEmpty(character.unit, character.position, line.ascent);
            TextMesh::MakeQuad(layout, character, corners);
            mVertices.insert(mVertices.end(), corners, corners + 4);
            mCharacters.push_back({character.position + Vector2{0, line.ascent}, character.advance});
        }
    }
    const size_t shownCount = layout.Characters().size();
    const Markup& text = layout.Tags();
    const size_t units = shownCount < text.characters.size() ? text.characters[shownCount].unit : text.units;
    AddEmpty(units + 1, layout.CaretPosition(shownCount), layout.Lines().back().ascent);
}

void TextGenerator::AddEmpty(size_t upToUnit, Vector2 pen, float ascent) {
    if (upToUnit <= mCharacters.size()) return;
    mVertices.resize(4 * upToUnit, {.position = {pen.x, pen.y, 0}});
    mCharacters.resize(upToUnit, {pen + Vector2{0, ascent}});
}

}  // namespace Quillory
