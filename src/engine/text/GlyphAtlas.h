#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/text/FontFace.h"

namespace Quillory {

class Texture;

/// Texture with the distance fields of all glyphs in use, shared by all labels and font sizes. Positions are in texels,
/// so they stay valid when the texture grows. A full texture is cleared, and all labels then rebuild their meshes.
class GlyphAtlas {
public:
    static constexpr int kWidth = 2048, kMaxHeight = 4096;
    /// The texture also contains a small opaque square, which is used to draw underlines and carets. This position is
    /// inside the square.
    static constexpr Vector2 kSolid{4, 4};

    struct Slot {
        /// Top left corner of the glyph's distance field in the texture; y points down.
        int x = 0, y = 0;
        FontFace::FieldBox box;
    };

    static GlyphAtlas& Get();
    GlyphAtlas();
    ~GlyphAtlas();

    /// Reserves space for the glyph; `Paint` fills it. Returns null if the glyph is invisible or the atlas is full.
    const Slot* Prepare(const std::shared_ptr<const FontFace>& face, uint32_t glyph);
    /// Renders new glyphs and sets the global texture "_GlyphAtlas". Renderers call this before they draw.
    void Paint();
    /// Returns the pixels of the texture, in rows of `kWidth` bytes. Empty before the first `Paint`.
    std::span<const uint8_t> Pixels() const;

private:
    /// A row of glyphs with similar heights. `used` is the width that is already occupied.
    struct Shelf {
        int y = 0, height = 0, used = 0;
    };
    struct Unpainted {
        std::shared_ptr<const FontFace> face;
        uint32_t glyph;
        Slot slot;
    };

    void Clear();
    /// Sets the position of the slot. Returns false if the atlas is full.
    bool AllocateSlot(Slot& slot);
    /// Returns the height of all shelves together.
    int UsedHeight() const { return mShelves.back().y + mShelves.back().height; }
    /// Creates a new texture if the atlas was cleared, or has become too high for the old texture.
    void UpdateTexture();
    void ClearIfFull();

    std::unordered_map<uint64_t, Slot> mSlots;
    /// The shelves, from top to bottom. The first one always exists, and contains the opaque square.
    std::vector<Shelf> mShelves;
    std::vector<Unpainted> mUnpainted;
    std::shared_ptr<Texture> mTexture;
    bool mFull = false;
    /// Whether the atlas is new, or was cleared since the last call to `UpdateTexture`.
    bool mWasCleared = true;
    double mNextClear = 0;
};

}  // namespace Quillory
