#pragma once

#include "engine/math/Rect.h"
#include "engine/render/materials/Texture.h"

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
class Sprite : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "sprite";
    /// In a scene.
    static constexpr float kPixelsPerMetre = 100;

    explicit Sprite(const AssetSource& source);
    /// Without a rectangle, the whole picture.
    explicit Sprite(std::shared_ptr<Texture> texture, SpriteInfo info = {});

    Texture* GetTexture() const { return mTexture.get(); }
    const Vector4& Rect() const { return mInfo.rect; }
    Vector2 Size() const { return {mInfo.rect.z, mInfo.rect.w}; }
    /// In texture coordinates, which start at the bottom left.
    Quillory::Rect UvRect() const;
    /// The same without the border.
    Quillory::Rect InnerUvRect() const;
    const Vector4& Border() const { return mInfo.border; }
    Vector2 Pivot() const { return mInfo.pivot; }

private:
    SpriteInfo mInfo;
    std::shared_ptr<Texture> mTexture;
};

}  // namespace Quillory
