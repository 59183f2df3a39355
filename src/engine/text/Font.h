#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/content/SharedAsset.h"

namespace Quillory {

class FontFace;
struct AssetSource;

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };

constexpr bool IsBold(FontStyle style) {
    return style == FontStyle::Bold || style == FontStyle::BoldAndItalic;
}
constexpr bool IsItalic(FontStyle style) {
    return style == FontStyle::Italic || style == FontStyle::BoldAndItalic;
}

struct Glyph {
    /// Distance from the start of this character to the start of the next, in pixels.
    int advance = 0;
};

/// The glyph that a font uses for a character.
struct FontGlyph {
    /// The face that contains the glyph; null for an invisible character. Valid while the font exists.
    const std::shared_ptr<const FontFace>* face = nullptr;
    uint32_t index = 0;
    /// Distance from the start of this character to the start of the next, relative to the font size.
    double advance = 0;
    /// Whether the character isn't in any face of the font. A box is shown instead.
    bool missing = false;
    /// Whether the glyph must be thickened, because bold text was requested but the face isn't bold.
    bool thickened = false;

    /// Returns the advance at the given font size, rounded to a whole number.
    float AdvanceAt(float size) const;
};

/// A font with fallbacks: each character comes from the first face that has it. Kerning and shaping aren't supported.
class Font : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "font";
    using Faces = std::vector<std::shared_ptr<const FontFace>>;

    /// For bold text, the faces in `bold` are searched first. Null faces are ignored.
    explicit Font(Faces regular, Faces bold = {});
    explicit Font(const AssetSource& source);
    Font(const Font&) = delete;

    /// Returns the default font for labels: Roboto, with WenQuanYi Micro Hei as the fallback.
    static const Font& Default();

    /// Returns the glyph of a character; nothing if no face has the character.
    std::optional<Glyph> GetGlyph(char32_t character, int size, FontStyle style = FontStyle::Normal) const;
    /// Returns the text's width in pixels. Tags aren't interpreted, and missing characters have no width.
    int Width(std::string_view text, int size, FontStyle style = FontStyle::Normal) const;
    /// Returns the glyph that labels show for the character. This is a box if no face has the character.
    const FontGlyph& Choose(char32_t character, bool bold) const;

    /// Ascent of the first face, relative to the font size.
    float Ascent() const { return mAscent; }
    /// Descent of the first face, relative to the font size; positive.
    float Descent() const { return mDescent; }

private:
    explicit Font(std::pair<Faces, Faces> faces) : Font(std::move(faces.first), std::move(faces.second)) {}

    std::optional<FontGlyph> Search(char32_t character, bool bold) const;
    FontGlyph Make(char32_t character, bool bold) const;

    Faces mRegular;
    /// The bold faces, followed by the regular ones.
    Faces mBold;
    float mAscent = 0.8f, mDescent = 0.2f;
    mutable std::unordered_map<uint32_t, FontGlyph> mChosen;
    /// The glyphs that are shown for missing characters: one for regular text, and one for bold text.
    FontGlyph mBoxes[2];
};

}  // namespace Quillory
