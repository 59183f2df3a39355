#pragma once

#include "engine/render/materials/Sprite.h"

namespace Quillory {

/// Images that can be inserted into a text with tags such as `<sprite name="7">`. All must be on the same texture.
struct SpriteSet : SharedAsset {
    static constexpr std::string_view kAssetKind = "spriteset";

    std::map<std::string, AssetRef<Sprite>> sprites;
    /// Height of the sprites, relative to the font size.
    float height = 1.1f;
    /// Space added to the width of each sprite, half of it on either side, relative to the font size.
    float spacing = 0;

    FIELDS(SpriteSet, sprites, height, spacing)

    /// Returns null if the name is unknown, or if the sprite isn't on the same texture as the set's first sprite.
    const Sprite* Find(std::string_view name) const;
    const Texture* GetTexture() const;

    static float AspectOf(const Sprite& sprite);
    /// Returns the distance from the start of the sprite to the next character, rounded to a whole number.
    float AdvanceOf(const Sprite& sprite, float fontSize) const;
    /// Returns the bottom and top of the sprites, relative to the baseline. The sprites are vertically centred on
    /// capital letters.
    std::pair<float, float> SpanAt(float fontSize) const;
};

}  // namespace Quillory
