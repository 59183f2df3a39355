#include "engine/text/Markup.h"

#include <charconv>

#include "engine/base/Utf8.h"

namespace Quillory {

namespace {

/// Maximum tag length in bytes; leaves enough room for the URL in a link.
constexpr size_t kMaxTagLength = 2048;

constexpr std::pair<std::string_view, uint32_t> kNamedColors[] = {
    {"aqua", 0x00FFFF},      {"black", 0x000000},   {"blue", 0x0000FF},    {"brown", 0xA52A2A},  {"cyan", 0x00FFFF},
    {"darkblue", 0x0000A0},  {"fuchsia", 0xFF00FF}, {"gray", 0x808080},    {"green", 0x008000},  {"grey", 0x808080},
    {"lightblue", 0xADD8E6}, {"lime", 0x00FF00},    {"magenta", 0xFF00FF}, {"maroon", 0x800000}, {"navy", 0x000080},
    {"olive", 0x808000},     {"orange", 0xFFA500},  {"purple", 0x800080},  {"red", 0xFF0000},    {"silver", 0xC0C0C0},
    {"teal", 0x008080},      {"white", 0xFFFFFF},   {"yellow", 0xFFFF00},
};

bool IsWord(std::string_view text, std::string_view lowerCase) {
    return std::ranges::equal(text, lowerCase,
                              [](char a, char b) { return (a >= 'A' && a <= 'Z' ? a | 0x20 : a) == b; });
}

Color ColorOfBytes(uint32_t rgba) {
    const auto part = [&](int shift) { return float(rgba >> shift & 0xFF) / 255; };
    return {part(24), part(16), part(8), part(0)};
}

std::string_view Unquoted(std::string_view value) {
    const bool quoted = value.size() >= 2 && (value[0] == '"' || value[0] == '\'') && value.back() == value[0];
    return quoted ? value.substr(1, value.size() - 2) : value;
}

/// Reads an absolute size ("24" or "24px"), or one that is relative to the label's size ("+4", "-4" or "150%"). Returns
/// false for other values.
bool ReadSize(std::string_view value, MarkupStyle& style) {
    const bool isIncrease = value.starts_with('+'), isDecrease = value.starts_with('-');
    const bool isDifference = isIncrease || isDecrease;
    if (isDifference) value.remove_prefix(1);

    float number = 0;
    const char* end = value.data() + value.size();
    const auto [next, failure] = std::from_chars(value.data(), end, number, std::chars_format::fixed);
    const std::string_view unit(next, end);
    if (failure != std::errc() || !std::isfinite(number) || number < 0) return false;
    number = std::min(number, 1e6f);

    const bool isPercentage = unit == "%" && !isDifference;
    if (isPercentage) {
        style.sizeFactor = number / 100;
        style.sizeAdded = 0;
        return true;
    }
    if (!unit.empty() && unit != "px") return false;
    const bool isAbsolute = !isDifference;
    style.sizeFactor = isAbsolute ? 0 : 1;
    style.sizeAdded = isDecrease ? -number : number;
    return true;
}

bool ReadColor(std::string_view value, MarkupStyle& style) {
    style.color = ParseColor(value);
    return style.color.has_value();
}

struct Attribute {
    std::string_view name, value;
};

/// Removes the next attribute, ` name=value` or ` name="a value"`, from the rest of a tag. Returns nothing if it is
/// malformed.
std::optional<Attribute> TakeAttribute(std::string_view& rest) {
    const size_t start = rest.find_first_not_of(' '), equals = rest.find('=');
    if (start == 0 || equals == rest.npos) return std::nullopt;
    const std::string_view name = rest.substr(start, equals - start);
    rest.remove_prefix(equals + 1);

    if (!rest.starts_with('"')) {
        const std::string_view value = rest.substr(0, rest.find(' '));
        rest.remove_prefix(value.size());
        return Attribute{name, value};
    }
    const size_t closingQuote = rest.find('"', 1);
    if (closingQuote == rest.npos) return std::nullopt;
    const std::string_view value = rest.substr(1, closingQuote - 1);
    rest.remove_prefix(closingQuote + 1);
    return Attribute{name, value};
}

class MarkupReader {
public:
    MarkupReader(Markup& markup, TagSet tags) : mMarkup(markup), mTags(tags) {}

    /// Adds the text's characters with their styles to `mMarkup`. Invalid tags are treated as normal text.
    void Read(std::string_view text) {
        const size_t length = text.size();
        while (!text.empty() && mMarkup.utf16Length < Markup::kMaxLength) {
            const size_t tagLength = text[0] == '<' ? ReadTag(text) : 0;
            if (tagLength > 0) {
                // Also count the UTF-16 units of the tag: each character stores its offset in the original text,
                // because `TextGenerator` has an entry for each unit.
                std::string_view tag = text.substr(0, tagLength);
                while (!tag.empty()) CountUnits(TakeCharacter(tag));
                text.remove_prefix(tagLength);
            } else {
                const char32_t character = TakeCharacter(text);
                Add(character);
                CountUnits(character);
            }
            mMarkup.byteLength = uint32_t(length - text.size());
        }
    }

private:
    enum class Kind { Bold, Italic, Size, Color, Underline, Align, Link };
    /// Names of the tags, in the order of `Kind`.
    static constexpr std::string_view kTagNames[] = {"b", "i", "size", "color", "u", "align", "link"};
    /// `TagSet::Basic` only allows the first tags, up to `Kind::Color`.
    static constexpr size_t kBasicTagCount = 4;

    /// An open tag. Only the part of `style` that this kind of tag sets is used.
    struct OpenTag {
        Kind kind;
        MarkupStyle style;
    };

    /// Adds the number of UTF-16 units of a character to `Markup::utf16Length`.
    void CountUnits(char32_t character) { mMarkup.utf16Length += character > 0xFFFF ? 2 : 1; }

    /// Adds a visible character. For a sprite, `sprite` is its index in `Markup::sprites`.
    void Add(char32_t character, int sprite = -1) {
        if (mTagsHaveChanged) mMarkup.styles.push_back(Current());
        mTagsHaveChanged = false;
        mMarkup.characters.push_back(
            {character, mMarkup.byteLength, mMarkup.utf16Length, uint32_t(mMarkup.styles.size() - 1), sprite});
    }

    /// Returns the combined style of all open tags. Each tag only sets its own part, because tags may overlap.
    MarkupStyle Current() const {
        MarkupStyle style;
        for (const auto& [kind, set] : std::span(mOpen.data(), mDepth)) {
            switch (kind) {
                case Kind::Bold: style.bold = true; break;
                case Kind::Italic: style.italic = true; break;
                case Kind::Underline: style.underlined = true; break;
                case Kind::Size:
                    style.sizeFactor = set.sizeFactor;
                    style.sizeAdded = set.sizeAdded;
                    break;
                case Kind::Color: style.color = set.color; break;
                case Kind::Align: style.align = set.align; break;
                case Kind::Link: style.link = set.link; break;
            }
        }
        return style;
    }

    /// Applies the tag at the start of the text, and returns its length. Returns 0 if there is no valid tag.
    size_t ReadTag(std::string_view text) {
        if (mTags == TagSet::None) return 0;
        const size_t end = text.substr(0, kMaxTagLength).find_first_of("<>\n", 1);
        if (end == text.npos || text[end] != '>') return 0;
        return Apply(text.substr(1, end - 1)) ? end + 1 : 0;
    }

    /// Opens or closes a tag, or adds a sprite. `tag` is the text between the angle brackets. Returns false if it isn't
    /// a valid tag.
    bool Apply(std::string_view tag) {
        if (IsWord(tag.substr(0, 6), "sprite")) return mTags != TagSet::Basic && AddSprite(tag.substr(6));
        if (tag.starts_with('/')) {
            const auto kind = KindOf(tag.substr(1));
            return kind && Close(*kind);
        }

        // The tag is either `name` or `name=value`.
        const size_t equals = tag.find('=');
        const bool hasValue = equals != tag.npos;
        const auto kind = KindOf(tag.substr(0, equals));
        if (!kind || mDepth == mOpen.size()) return false;
        const bool needsValue = *kind != Kind::Bold && *kind != Kind::Italic && *kind != Kind::Underline;
        if (hasValue != needsValue) return false;
        OpenTag opened{*kind};
        if (hasValue && !ReadValue(Unquoted(tag.substr(equals + 1)), opened)) return false;

        mOpen[mDepth++] = opened;
        mTagsHaveChanged = true;
        return true;
    }

    /// Returns nothing if there is no tag with this name, or if `mTags` doesn't allow it.
    std::optional<Kind> KindOf(std::string_view name) const {
        size_t allowedCount = 0;
        if (mTags == TagSet::Basic) allowedCount = kBasicTagCount;
        if (mTags == TagSet::Rich) allowedCount = std::size(kTagNames);
        for (size_t i = 0; i < allowedCount; ++i) {
            if (IsWord(name, kTagNames[i])) return Kind(i);
        }
        return std::nullopt;
    }

    /// Stores the value of a tag in its style. Returns false if the value is invalid.
    bool ReadValue(std::string_view value, OpenTag& tag) {
        switch (tag.kind) {
            case Kind::Size: return ReadSize(value, tag.style);
            case Kind::Color: return ReadColor(value, tag.style);
            case Kind::Align:
                if (IsWord(value, "left")) tag.style.align = 0;
                if (IsWord(value, "center")) tag.style.align = 0.5f;
                if (IsWord(value, "right")) tag.style.align = 1;
                return tag.style.align.has_value();
            default:  // Only links are left.
                tag.style.link = int(mMarkup.links.size());
                mMarkup.links.push_back(value);
                return true;
        }
    }

    /// Closes the innermost open tag of this kind. Returns false if there is none.
    bool Close(Kind kind) {
        for (size_t i = mDepth; i-- > 0;) {
            if (mOpen[i].kind != kind) continue;
            // Keep the tags that were opened after this one. Tags may overlap, as in "<b>one<i>two</b>three</i>".
            std::move(mOpen.begin() + i + 1, mOpen.begin() + mDepth, mOpen.begin() + i);
            --mDepth;
            mTagsHaveChanged = true;
            return true;
        }
        return false;
    }

    /// Adds a sprite. `rest` contains the attributes of its tag, such as ` name=coin color=red`. Returns false if one
    /// of them is invalid, or if there is no name.
    bool AddSprite(std::string_view rest) {
        Markup::InlineSprite sprite;
        while (rest.find_first_not_of(' ') != rest.npos) {
            const std::optional<Attribute> attribute = TakeAttribute(rest);
            if (!attribute) return false;
            if (IsWord(attribute->name, "name")) {
                sprite.name = attribute->value;
            } else if (IsWord(attribute->name, "color")) {
                sprite.color = ParseColor(attribute->value);
                if (!sprite.color) return false;
            } else {
                return false;
            }
        }
        if (sprite.name.empty()) return false;
        Add(Markup::kSprite, int(mMarkup.sprites.size()));
        mMarkup.sprites.push_back(sprite);
        return true;
    }

    Markup& mMarkup;
    TagSet mTags;
    /// The open tags are the first `mDepth` entries.
    std::array<OpenTag, Markup::kMaxDepth> mOpen{};
    size_t mDepth = 0;
    /// Whether a tag was opened or closed since the last visible character. The next one then needs a new style.
    bool mTagsHaveChanged = false;
};

}  // namespace

float MarkupStyle::SizeAt(float labelSize) const {
    const float size = labelSize * sizeFactor + sizeAdded;
    return size > 1 ? std::min(size, Markup::kMaxSize) : 1;
}

void Markup::Parse(std::string_view text, TagSet tags) {
    characters.clear();
    styles.assign(1, {});
    sprites.clear();
    links.clear();
    byteLength = utf16Length = 0;
    MarkupReader(*this, tags).Read(text);
}

std::optional<Color> ParseColor(std::string_view text) {
    for (const auto& [name, rgb] : kNamedColors) {
        if (IsWord(text, name)) return ColorOfBytes(rgb << 8 | 0xFF);
    }
    if (!text.starts_with('#')) return std::nullopt;
    const size_t digits = text.size() - 1;
    if (digits != 3 && digits != 4 && digits != 6 && digits != 8) return std::nullopt;
    uint32_t value = 0;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data() + 1, end, value, 16).ptr != end) return std::nullopt;

    // The short forms have one digit per channel, which stands for two equal ones: "#FA0" is the same as "#FFAA00".
    if (digits < 6) {
        uint32_t longForm = 0;
        for (size_t i = digits; i-- > 0;) {
            const uint32_t digit = value >> 4 * i & 0xF;
            longForm = longForm << 8 | digit << 4 | digit;
        }
        value = longForm;
    }
    const bool hasAlpha = digits == 4 || digits == 8;
    return ColorOfBytes(hasAlpha ? value : value << 8 | 0xFF);
}

}  // namespace Quillory
