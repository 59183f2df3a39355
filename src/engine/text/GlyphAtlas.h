#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/text/FontFace.h"

namespace Quillory {

class Texture;

/// The one picture with the distance fields of all glyphs in use, at one size for all labels. Places are texels, so
/// they hold while it grows. When it is full it begins anew, and all labels build their meshes again.
class GlyphAtlas {
public:
    static constexpr int kWidth = 2048, kHighest = 4096;
    /// A place that is inside all around, for underlines and carets.
    static constexpr Vector2 kSolid{4, 4};

    struct Place {
        /// The texel of the field's top left corner; its rows follow with rising y.
        int x = 0, y = 0;
        FontFace::FieldBox box;
    };

    static GlyphAtlas& Get();
    GlyphAtlas();
    ~GlyphAtlas();

    /// Finds the glyph a place, and paints nothing. None for one that shows nothing, and while the atlas is full.
    const Place* Prepare(const std::shared_ptr<const FontFace>& face, uint32_t glyph);
    /// A renderer calls it before it draws: paints what is new, into the global texture "_GlyphAtlas".
    void Paint();
    /// Rows of `kWidth`; empty until something was painted.
    std::span<const uint8_t> Pixels() const;

private:
    struct Shelf {
        int y = 0, height = 0, used = 0;
    };
    struct Unpainted {
        std::shared_ptr<const FontFace> face;
        uint32_t glyph;
        Place place;
    };

    void Clear();
    bool FindRoom(Place& place);
    void Grow();
    void RenewIfFull();

    std::unordered_map<uint64_t, Place> mPlaces;
    std::vector<Shelf> mShelves;
    std::vector<Unpainted> mUnpainted;
    std::shared_ptr<Texture> mTexture;
    bool mFull = false, mWiped = true;
    double mNextRenewal = 0;
};

}  // namespace Quillory
