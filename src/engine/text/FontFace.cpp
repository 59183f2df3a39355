/*
 * Opens outline fonts with FreeType and supplies their metrics, character lookup and glyph
 * distance fields. Both ways of opening run the private constructor, which creates the library and
 * the id, and then `Check`, which prepares the face for the other methods. `PaintField` needs the
 * box that `BoxOf` returned for the same glyph. Both load into the face's single glyph slot, so
 * calls on one face must not overlap.
 */
#include "engine/text/FontFace.h"

#include <atomic>
#include <ft2build.h>
#include FT_ADVANCES_H
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include "engine/content/AssetObject.h"

namespace Quillory {

namespace {

// Embedded bitmaps are skipped because they would leave the slot without an outline. Measuring and
// painting share these flags, so that the painted outline fits its box.
constexpr FT_Int32 kPlainOutline = FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP;
/// Maximum glyph width and height, and maximum distance from the pen, relative to the font size.
constexpr int kMaxGlyphSize = 4;

std::atomic<uint32_t> gLastFace = 0;

}  // namespace

/// Each face has its own FreeType library, so that it can be destroyed at any time and on any thread.
struct FontFace::Library {
    // This also destroys the face, which therefore needs no call of its own.
    ~Library() { FT_Done_FreeType(library); }

    FT_Library library = nullptr;
    FT_Face face = nullptr;
};

FontFace::FontFace() : mLibrary(std::make_unique<Library>()), mId(++gLastFace) {
    if (FT_Init_FreeType(&mLibrary->library)) throw Error("FreeType can't be initialised");
}

FontFace::FontFace(const AssetSource& source) : FontFace() {
    // FreeType reads these bytes without copying them, so they must outlive the face. `mFile` is
    // declared before `mLibrary` and is thus destroyed after it.
    mFile = source.file;
    const auto* data = reinterpret_cast<const FT_Byte*>(source.bytes.data());
    Check(FT_New_Memory_Face(mLibrary->library, data, FT_Long(source.bytes.size()), 0, &mLibrary->face));
}

std::shared_ptr<FontFace> FontFace::Open(const std::string& path) {
    std::shared_ptr<FontFace> opened(new FontFace());
    opened->Check(FT_New_Face(opened->mLibrary->library, path.c_str(), 0, &opened->mLibrary->face));
    return opened;
}

FontFace::~FontFace() = default;

// The failure is tested first, because there is no face to inspect if opening failed. A zero
// `units_per_EM` would break the divisions in the metrics, and `GlyphOf` relies on the Unicode map
// selected here.
void FontFace::Check(int failure) {
    if (failure) throw Error("not a readable font file");
    const FT_Face face = mLibrary->face;
    if (!FT_IS_SCALABLE(face) || face->units_per_EM == 0) throw Error("the font has no outlines");
    if (FT_Select_Charmap(face, FT_ENCODING_UNICODE)) throw Error("the font has no Unicode character map");
    if (FT_Set_Pixel_Sizes(face, 0, kFieldSize)) throw Error("the font can't be scaled");
}

float FontFace::Ascent() const {
    return std::clamp(float(mLibrary->face->ascender) / mLibrary->face->units_per_EM, 0.5f, 2.0f);
}

float FontFace::Descent() const {
    return std::clamp(float(-mLibrary->face->descender) / mLibrary->face->units_per_EM, 0.0f, 1.0f);
}

bool FontFace::IsBold() const {
    const char* style = mLibrary->face->style_name;
    return mLibrary->face->style_flags & FT_STYLE_FLAG_BOLD || (style && std::strstr(style, "Black"));
}

uint32_t FontFace::GlyphOf(char32_t character) const {
    return FT_Get_Char_Index(mLibrary->face, character);
}

double FontFace::Advance(uint32_t glyph) const {
    FT_Fixed units = 0;
    // Unscaled advances are in font units: 1024 units at 2048 per em give 0.5. If the glyph can't
    // be read, its advance is 0.
    if (FT_Get_Advance(mLibrary->face, glyph, FT_LOAD_NO_SCALE, &units)) return 0;
    return std::clamp<double>(double(units) / mLibrary->face->units_per_EM, 0, kMaxGlyphSize);
}

FontFace::FieldBox FontFace::BoxOf(uint32_t glyph) const {
    const FT_GlyphSlot slot = mLibrary->face->glyph;
    if (FT_Load_Glyph(mLibrary->face, glyph, kPlainOutline) || slot->outline.n_points == 0) return {};
    // `FT_Load_Glyph` has already set the size that the rendered bitmap would have.
    const int width = int(slot->bitmap.width), height = int(slot->bitmap.rows);
    // The limit is 4 * 44 = 176 texels, and applies to the offsets from the pen as well as the
    // size.
    const int largest = std::max({width, height, std::abs(slot->bitmap_left), std::abs(slot->bitmap_top)});
    if (width <= 0 || height <= 0 || largest > kMaxGlyphSize * kFieldSize) return {};
    return {slot->bitmap_left - kFieldSpread, slot->bitmap_top + kFieldSpread, width + 2 * kFieldSpread,
            height + 2 * kFieldSpread};
}

void FontFace::PaintField(uint32_t glyph, const FieldBox& box, uint8_t* corner, size_t stride) const {
    // FreeType could also calculate the field, but takes about 30 times as long.
    if (FT_Load_Glyph(mLibrary->face, glyph, kPlainOutline)) return;
    // The steps below change the outline inside the slot, so each call must load the glyph afresh.
    // For example, a box with left -3, top 30 and height 40 has its bottom at -10, so the outline
    // moves right by 3 and up by 10.
    FT_Outline& outline = mLibrary->face->glyph->outline;
    // Draw the glyph with the bottom left corner of the box at the origin. FreeType's coordinates are in 1/64 texel.
    FT_Outline_Translate(&outline, -box.left * 64, (box.height - box.top) * 64);
    constexpr FT_Fixed kScale = DistanceField::kDetail * 0x10000;
    constexpr FT_Matrix kEnlarge{kScale, 0, 0, kScale};
    FT_Outline_Transform(&outline, &kEnlarge);

    const int width = box.width * DistanceField::kDetail, height = box.height * DistanceField::kDetail;
    std::vector<uint8_t> drawing(size_t(width) * height);
    const FT_Bitmap bitmap{.rows = unsigned(height),
                           .width = unsigned(width),
                           .pitch = width,
                           .buffer = drawing.data(),
                           .num_grays = 256,
                           .pixel_mode = FT_PIXEL_MODE_GRAY};
    if (FT_Outline_Get_Bitmap(mLibrary->library, &outline, &bitmap)) return;
    DistanceField::Paint(drawing, box.width, box.height, corner, stride);
}

REGISTER_ASSET(FontFace)

}  // namespace Quillory
