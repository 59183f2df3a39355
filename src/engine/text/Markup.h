#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/math/Color.h"

namespace Quillory {

/// Which formatting tags are interpreted. All other tags are shown as plain text.
enum class TagSet {
    None,
    /// The tags b, i, size and color.
    Basic,
    /// The basic tags, and also u, align, link and sprite.
    Rich,
    OnlySprites,
};

/// Style of a character, as set by the tags around it.
struct MarkupStyle {
    /// The character's size is the label's size times `sizeFactor`, plus `sizeAdded`. For an absolute size, the factor
    /// is 0.
    float sizeFactor = 1, sizeAdded = 0;
    std::optional<Color> color;
    /// Horizontal alignment: 0 left, 0.5 centre, 1 right.
    std::optional<float> align;
    /// Index in `Markup::links`, or -1.
    int link = -1;
    bool bold = false, italic = false, underlined = false;

    float SizeAt(float labelSize) const;
};

/// A visible character or inline sprite, with the style that the tags around it have set.
struct MarkedCharacter {
    char32_t character = 0;
    /// Offset in the original text, in bytes and in UTF-16 units.
    uint32_t byteOffset = 0, utf16Offset = 0;
    /// Index in `Markup::styles`.
    uint32_t style = 0;
    /// Index in `Markup::sprites`, or -1.
    int sprite = -1;
};

/// Text with formatting tags, parsed into characters and their styles. The text may come from players or servers, so
/// invalid tags are shown as plain text: unknown or malformed tags, tags that are nested too deeply, and closing tags
/// without an opening one.
struct Markup {
    static constexpr float kMaxSize = 500;
    static constexpr size_t kMaxDepth = 16;
    /// Maximum length in UTF-16 units; the rest of the text is ignored.
    static constexpr uint32_t kMaxLength = 32768;
    /// Character that represents an inline sprite.
    static constexpr char32_t kSprite = 0xFFFC;

    struct InlineSprite {
        std::string_view name;
        std::optional<Color> color;
    };

    std::vector<MarkedCharacter> characters;
    std::vector<MarkupStyle> styles;
    /// Both `sprites` and `links` refer to the parsed text, which must outlive them.
    std::vector<InlineSprite> sprites;
    std::vector<std::string_view> links;
    /// Length of the parsed part of the text, in bytes and in UTF-16 units.
    uint32_t byteLength = 0, utf16Length = 0;

    /// Replaces the previous result, but reuses its memory.
    void Parse(std::string_view text, TagSet tags);
};

/// Parses a name such as "orange", or "#RGB", "#RGBA", "#RRGGBB" or "#RRGGBBAA". Returns nothing if the string is
/// invalid.
std::optional<Color> ParseColor(std::string_view text);

}  // namespace Quillory
