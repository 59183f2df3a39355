/*
 * Finds a character's advance by testing it against the width keys in map order; the first match
 * wins.
 */
#include "engine/view/Font.h"

#include "engine/base/Utf8.h"

namespace Quillory {

namespace {

bool Holds(std::string_view range, char32_t character) {
    if (range.empty()) return false;
    const char32_t first = TakeCharacter(range);
    if (range.size() < 2 || range[0] != '-') return character == first;
    range.remove_prefix(1);
    return character >= first && character <= TakeCharacter(range);
}

}  // namespace

std::optional<Glyph> Font::GetGlyph(char32_t character, int size) const {
    for (const auto& [range, width] : widths) {
        // Adding 50 rounds to the nearest pixel: width 55 at size 14 gives 820 / 100 = 8.
        if (Holds(range, character)) return Glyph{(width * size + 50) / 100};
    }
    return std::nullopt;
}

}  // namespace Quillory
