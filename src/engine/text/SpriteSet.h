#pragma once

#include "engine/render/materials/Sprite.h"

namespace Quillory {

/// The sprites that a rich label can show in its text, by their names; all lie on one picture.
struct SpriteSet : SharedAsset {
    static constexpr std::string_view kAssetKind = "spriteset";

    std::map<std::string, AssetRef<Sprite>> sprites;
    /// Both in font sizes; the spacing is added to each sprite's width.
    float height = 1.1f, spacing = 0;

    FIELDS(SpriteSet, sprites, height, spacing)

    /// None for a name that it lacks, and for a sprite on another picture than the first.
    const Sprite* Find(std::string_view name) const;
    const Texture* Picture() const;

    static float AspectOf(const Sprite& sprite);
    /// A whole number.
    float AdvanceOf(const Sprite& sprite, float fontSize) const;
    /// Bottom and top, from the baseline: about the middle of a capital letter.
    std::pair<float, float> SpanAt(float fontSize) const;
};

}  // namespace Quillory
