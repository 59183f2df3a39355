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
    /// Pixels to the next character.
    int advance = 0;
};

/// The glyph that a font has chosen for a character.
struct FontGlyph {
    /// None for what shows nothing. Lives as long as the font.
    const std::shared_ptr<const FontFace>* face = nullptr;
    uint32_t index = 0;
    /// In font sizes.
    double advance = 0;
    /// No face has the character, and this is a box.
    bool missing = false;
    /// Bold was asked for and the face is not.
    bool thickened = false;

    /// In the units of the size, as a whole number.
    float AdvanceAt(float size) const;
};

/// A font file and its fallbacks: each character comes from the first that has it. No kerning and no shaping.
class Font : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "font";
    using Faces = std::vector<std::shared_ptr<const FontFace>>;

    /// Bold text tries `bold` first. Faces that are none are left out.
    explicit Font(Faces regular, Faces bold = {});
    explicit Font(const AssetSource& source);
    Font(const Font&) = delete;

    /// Roboto, then WenQuanYi Micro Hei: the font of every label that names none.
    static const Font& Default();

    /// None when the font cannot draw the character.
    std::optional<Glyph> GetGlyph(char32_t character, int size, FontStyle style = FontStyle::Normal) const;
    /// The sum of the advances; tags count as characters, and what is missing as nothing.
    int Width(std::string_view text, int size, FontStyle style = FontStyle::Normal) const;
    /// What a label shows for the character.
    const FontGlyph& Choose(char32_t character, bool bold) const;

    /// Of the first face, in font sizes; both positive.
    float Ascent() const { return mAscent; }
    float Descent() const { return mDescent; }

private:
    explicit Font(std::pair<Faces, Faces> faces) : Font(std::move(faces.first), std::move(faces.second)) {}

    std::optional<FontGlyph> Search(char32_t character, bool bold) const;
    FontGlyph Make(char32_t character, bool bold) const;

    Faces mRegular;
    /// The bold faces, then the regular ones.
    Faces mBold;
    float mAscent = 0.8f, mDescent = 0.2f;
    mutable std::unordered_map<uint32_t, FontGlyph> mChosen;
    FontGlyph mBoxes[2];
};

}  // namespace Quillory
