#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Quillory {

struct AssetSource;

/// One font file: the outlines and the metrics of its glyphs. Lengths are parts of the font size unless they say
/// texels.
class FontFace {
public:
    static constexpr std::string_view kAssetKind = "fontface";
    /// The font size at which distance fields are made, and how far they reach to both sides of the outline; in texels.
    static constexpr int kFieldSize = 44, kFieldSpread = 8;

    /// Where the distance field of a glyph lies, in texels from the pen; y is up.
    struct FieldBox {
        int left = 0, top = 0, width = 0, height = 0;
    };

    /// Both throw `Error` with the reason when this is no font of outlines.
    explicit FontFace(const AssetSource& source);
    static std::shared_ptr<FontFace> Open(const std::string& path);
    ~FontFace();

    /// Never the same for two faces.
    uint32_t Id() const { return mId; }
    /// Above and below the baseline, both positive.
    float Ascent() const;
    float Descent() const;
    bool IsBold() const;

    /// 0 when the face lacks the character; that is also the glyph which stands for "missing".
    uint32_t GlyphOf(char32_t character) const;
    double Advance(uint32_t glyph) const;
    /// Empty for a glyph that shows nothing, or whose outline is broken or absurdly large.
    FieldBox BoxOf(uint32_t glyph) const;
    /// Writes the field into rows of `stride` bytes, the top row first: 128 on the outline, more inside.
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
