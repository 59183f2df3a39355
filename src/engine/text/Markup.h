#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/math/Color.h"

namespace Quillory {

/// Which tags a text may hold; all others show as they stand.
enum class TagSet {
    None,
    /// b, i, size, color
    Basic,
    /// Also u, align, link, sprite
    Rich,
    OnlySprites,
};

/// What the open tags say about a character.
struct MarkupStyle {
    /// The size is the label's times `sizeFactor`, plus `sizeAdded`.
    float sizeFactor = 1, sizeAdded = 0;
    std::optional<Color> color;
    /// 0 left, 0.5 centre, 1 right.
    std::optional<float> align;
    /// Its place in `Markup::links`, or -1.
    int link = -1;
    bool bold = false, italic = false, underlined = false;

    float SizeAt(float labelSize) const;
};

/// A character that is left when the tags are taken out.
struct MarkedCharacter {
    char32_t character = 0;
    /// Where it starts in the text, in bytes and in UTF-16 units.
    uint32_t byte = 0, unit = 0;
    /// Its place in `Markup::styles`.
    uint32_t style = 0;
    /// Its place in `Markup::sprites`, or -1.
    int sprite = -1;
};

/// A text taken apart into characters and their styles. Texts come from players and servers: a tag that is unknown,
/// broken, nested too deep or closed without being open is ordinary characters.
struct Markup {
    static constexpr float kLargestSize = 500;
    static constexpr size_t kDeepest = 16;
    /// In UTF-16 units; the rest of a longer text is left out.
    static constexpr uint32_t kLongest = 32768;
    /// The character of an inline sprite.
    static constexpr char32_t kSprite = 0xFFFC;

    struct InlineSprite {
        std::string_view name;
        std::optional<Color> color;
    };

    std::vector<MarkedCharacter> characters;
    std::vector<MarkupStyle> styles;
    /// These two refer to the text.
    std::vector<InlineSprite> sprites;
    std::vector<std::string_view> links;
    /// How much of the text was read.
    uint32_t bytes = 0, units = 0;

    /// Keeps the room of its lists.
    void Parse(std::string_view text, TagSet tags);
};

/// A name such as "orange", or "#RGB", "#RGBA", "#RRGGBB", "#RRGGBBAA".
std::optional<Color> ParseColor(std::string_view text);

}  // namespace Quillory
