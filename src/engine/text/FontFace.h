#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "engine/text/DistanceField.h"

namespace Quillory {

struct AssetSource;

/// A font file: the outlines and metrics of its glyphs. Unless a comment says otherwise, lengths are relative to the
/// font size.
class FontFace {
public:
    static constexpr std::string_view kAssetKind = "fontface";
    /// Font size at which distance fields are rendered, in texels.
    static constexpr int kFieldSize = 44;
    /// How far distance fields extend on either side of the outline, in texels.
    static constexpr int kFieldSpread = DistanceField::kSpread;

    /// Position of a glyph's distance field relative to the pen, in texels; y points up.
    struct FieldBox {
        int left = 0, top = 0, width = 0, height = 0;
    };

    /// This constructor and `Open` throw `Error` if the file isn't an outline font.
    explicit FontFace(const AssetSource& source);
    static std::shared_ptr<FontFace> Open(const std::string& path);
    ~FontFace();

    /// Returns a number that is unique among all faces.
    uint32_t Id() const { return mId; }
    /// Returns how far the font extends above the baseline.
    float Ascent() const;
    /// Returns how far the font extends below the baseline, as a positive number.
    float Descent() const;
    bool IsBold() const;

    /// Returns the index of the character's glyph. If the font doesn't have the character, returns 0, which is the
    /// index of the glyph for missing characters.
    uint32_t GlyphOf(char32_t character) const;
    double Advance(uint32_t glyph) const;
    /// Returns the size and position of the glyph's distance field. Empty if the glyph is invisible, or if its outline
    /// is malformed or far too large.
    FieldBox BoxOf(uint32_t glyph) const;
    /// Renders the distance field into rows of `stride` bytes, top row first: 128 on the outline, higher values inside.
    void PaintField(uint32_t glyph, const FieldBox& box, uint8_t* corner, size_t stride) const;

private:
    struct Library;

    FontFace();
    void Check(int failure);

    std::shared_ptr<const void> mFile;
    std::unique_ptr<Library> mLibrary;
    uint32_t mId;
};

}  // namespace Quillory
