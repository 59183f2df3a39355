#include "engine/view/Font.h"

namespace Quillory {

namespace {

/// Reads one character of UTF-8 and takes it off the text; 0 at the end or for a broken one.
char32_t TakeCharacter(std::string_view& text) {
    if (text.empty()) return 0;
    const auto first = static_cast<unsigned char>(text[0]);
    const size_t length = first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    char32_t character = length == 1 ? first : first & (0x7F >> length);
    if (text.size() < length) return text = {}, 0;
    for (size_t i = 1; i < length; ++i) character = character << 6 | (text[i] & 0x3F);
    text.remove_prefix(length);
    return character;
}

bool Holds(std::string_view range, char32_t character) {
    const char32_t first = TakeCharacter(range);
    if (range.empty() || range[0] != '-') return character == first;
    range.remove_prefix(1);
    return character >= first && character <= TakeCharacter(range);
}

}  // namespace

std::optional<Glyph> Font::GetGlyph(char32_t character, int size) const {
    for (const auto& [range, width] : widths) {
        if (Holds(range, character)) return Glyph{(width * size + 50) / 100};
    }
    return std::nullopt;
}

}  // namespace Quillory
