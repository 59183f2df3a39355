#include "engine/text/Font.h"

#include "engine/base/Runtime.h"
#include "engine/base/Utf8.h"
#include "engine/content/AssetRef.h"
#include "engine/math/Numbers.h"
#include "engine/text/FontFace.h"
#include "engine/text/FontFile.h"
#include "engine/text/InstalledFonts.h"

namespace Quillory {

namespace {

struct DefaultFont {
    std::shared_ptr<Font> font = std::make_shared<Font>(
        Font::Faces{InstalledFonts::Open(InstalledFonts::kRegular), InstalledFonts::Open(InstalledFonts::kFallback)},
        Font::Faces{InstalledFonts::Open(InstalledFonts::kBold)});
};

/// Returns whether the character is invisible, even if a face has a glyph for it: control characters, joiners,
/// direction marks and variation selectors.
bool IsInvisible(char32_t c) {
    return c < 0x20 || (c >= 0x7F && c < 0xA0) || c == 0xAD || (c >= 0x200B && c <= 0x200F) ||
           (c >= 0x2028 && c <= 0x202E) || (c >= 0x2060 && c <= 0x2069) || (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF;
}

Font::Faces OpenFaces(const std::vector<std::string>& names) {
    Font::Faces faces;
    for (const std::string& name : names) {
        faces.push_back(InstalledFonts::IsName(name) ? InstalledFonts::Open(name) : AssetRef<FontFace>(name).Share());
    }
    return faces;
}

std::pair<Font::Faces, Font::Faces> OpenFaces(const FontFile& file) {
    Font::Faces regular = OpenFaces(file.files);
    if (std::ranges::count(regular, nullptr) == std::ssize(regular)) throw Error("none of the font's files exists");
    return {std::move(regular), OpenFaces(file.bold)};
}

}  // namespace

float FontGlyph::AdvanceAt(float size) const {
    return float(std::floor(advance * size + 0.5));
}

Font::Font(Faces regular, Faces bold) : mRegular(std::move(regular)), mBold(std::move(bold)) {
    std::erase(mRegular, nullptr);
    std::erase(mBold, nullptr);
    mBold.insert(mBold.end(), mRegular.begin(), mRegular.end());
    if (!mRegular.empty()) {
        mAscent = mRegular[0]->Ascent();
        mDescent = mRegular[0]->Descent();
    }

    // Choose the box that is shown for missing characters, in regular and in bold text. If no face has the character
    // for it, use the glyph with the index 0, with which every face represents missing characters.
    for (const bool isBold : {false, true}) {
        FontGlyph& box = mBoxes[isBold];
        if (const auto found = Search(U'□', isBold)) box = *found;
        else if (!mRegular.empty()) box = {.face = &mRegular[0], .index = 0, .advance = mRegular[0]->Advance(0)};
        box.missing = true;
    }
}

Font::Font(const AssetSource& source) : Font(OpenFaces(FontFile::Read(source.bytes))) {
    SetName(std::string(source.title));
}

const Font& Font::Default() {
    return *Runtime::State<DefaultFont>().font;
}

std::optional<Glyph> Font::GetGlyph(char32_t character, int size, FontStyle style) const {
    const FontGlyph& glyph = Choose(character, IsBold(style));
    if (glyph.missing) return std::nullopt;
    return Glyph{ToInt(glyph.AdvanceAt(float(size)))};
}

int Font::Width(std::string_view text, int size, FontStyle style) const {
    double width = 0;
    while (!text.empty()) width += GetGlyph(TakeCharacter(text), size, style).value_or(Glyph{}).advance;
    return ToInt(width);
}

const FontGlyph& Font::Choose(char32_t character, bool bold) const {
    const uint32_t key = character << 1 | bold;
    if (const auto known = mChosen.find(key); known != mChosen.end()) return known->second;
    const FontGlyph glyph = Make(character, bold);
    // Don't cache missing characters, because messages from other players could contain so many of them that the cache
    // grows without limit.
    if (glyph.missing) return mBoxes[bold];
    return mChosen[key] = glyph;
}

FontGlyph Font::Make(char32_t character, bool bold) const {
    if (character == U'\t') return {.advance = 4 * Make(U' ', bold).advance};
    if (IsInvisible(character)) return {};
    return Search(character, bold).value_or(mBoxes[bold]);
}

// Returns the glyph of the first face that has the character; nothing if no face has it.
std::optional<FontGlyph> Font::Search(char32_t character, bool bold) const {
    const Faces& faces = bold ? mBold : mRegular;
    // The regular faces are also at the end of `mBold`. If a bold character comes from one of them, it must be
    // thickened.
    const size_t firstRegular = faces.size() - mRegular.size();
    for (size_t i = 0; i < faces.size(); ++i) {
        const uint32_t index = faces[i]->GlyphOf(character);
        const bool hasCharacter = index != 0;
        if (!hasCharacter) continue;
        return FontGlyph{.face = &faces[i],
                         .index = index,
                         .advance = faces[i]->Advance(index),
                         .thickened = bold && i >= firstRegular && !faces[i]->IsBold()};
    }
    return std::nullopt;
}

REGISTER_ASSET(Font)

}  // namespace Quillory
