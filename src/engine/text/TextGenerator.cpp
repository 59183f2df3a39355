#include "engine/text/TextGenerator.h"

#include "engine/text/TextMesh.h"

namespace Quillory {

void TextGenerator::Populate(std::string_view text, const TextSettings& settings) {
    TextLayout& layout = TextLayout::Scratch();
    layout.Build(text, settings);
    Populate(layout);
}

// Stores the vertices and positions of all characters in the layout, in place of the previous ones.
void TextGenerator::Populate(const TextLayout& layout) {
    mVertices.clear();
    mCharacters.clear();

    // Callers find a character by its index in the original text, which they count in UTF-16 units. So there is an
    // entry for each unit. Those for which the layout has no character, such as the units of tags, get one without an
    // area.
    UIVertex corners[4];
    for (const TextLine& line : layout.Lines()) {
        for (const PlacedCharacter& character : layout.Characters().subspan(line.first, line.end - line.first)) {
            AddEmptyUpTo(character.utf16Offset, character.position, line.ascent);
            TextMesh::MakeQuad(layout, character, corners);
            mVertices.insert(mVertices.end(), corners, corners + 4);
            mCharacters.push_back({character.position + Vector2{0, line.ascent}, character.advance});
        }
    }
    // The text ends at the first character that was cut off. Add one more entry, which marks the end.
    const size_t shownCount = layout.Characters().size();
    const Markup& text = layout.Tags();
    const bool wasCutOff = shownCount < text.characters.size();
    const size_t shownUnits = wasCutOff ? text.characters[shownCount].utf16Offset : text.utf16Length;
    AddEmptyUpTo(shownUnits + 1, layout.CaretPosition(shownCount), layout.Lines().back().ascent);
}

void TextGenerator::AddEmptyUpTo(size_t unitCount, Vector2 pen, float ascent) {
    if (unitCount <= mCharacters.size()) return;
    mVertices.resize(4 * unitCount, {.position = {pen.x, pen.y, 0}});
    mCharacters.resize(unitCount, {.cursorPosition = pen + Vector2{0, ascent}});
}

}  // namespace Quillory
