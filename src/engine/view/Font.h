#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

struct Glyph {
    /// Pixels to the next character.
    int advance = 0;
};

/// The widths of a font's characters, in hundredths of the font size. A range is written "a-z", a single one "a".
struct Font {
    std::string name;
    std::map<std::string, int> widths;

    FIELDS(Font, name, widths)

    /// None when the font cannot draw the character.
    std::optional<Glyph> GetGlyph(char32_t character, int size) const;
};

}  // namespace Quillory
