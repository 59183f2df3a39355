#pragma once

#include "assets/kinds/Texture.h"

namespace Quillory {

/// Where a sprite lies in its picture.
struct SpriteInfo {
    /// The picture's name in the same bundle.
    std::string texture;
    /// Left, top, width, height in pixels.
    Vector4 rect;
    /// Left, bottom, right, top: what keeps its size when the sprite is stretched.
    Vector4 border;
    /// The point that is placed, 0 to 1 of the size.
    Vector2 pivot{0.5f, 0.5f};

    FIELDS(SpriteInfo, texture, rect, border, pivot)
};

/// A part of a picture.
class Sprite : public Tracked {
public:
    static constexpr std::string_view kAssetKind = "sprite";

    explicit Sprite(const AssetSource& source);

    const std::string& Name() const { return mName; }
    Texture* GetTexture() const { return mTexture->As<Texture>(); }
    const Vector4& Rect() const { return mInfo.rect; }
    const Vector4& Border() const { return mInfo.border; }
    Vector2 Pivot() const { return mInfo.pivot; }

private:
    std::string mName;
    SpriteInfo mInfo;
    std::shared_ptr<AssetObject> mTexture;
};

}  // namespace Quillory
