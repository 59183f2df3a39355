#pragma once

#include "engine/math/Rect.h"
#include "engine/render/materials/Texture.h"

namespace Quillory {

/// Describes the part of an image that a sprite shows, its pivot and its borders.
struct SpriteInfo {
    /// Name of the image in the same bundle.
    std::string texture;
    /// The sprite's rectangle in the image: left, top, width and height, in pixels.
    Vector4 rect;
    /// Left, bottom, right and top borders, in pixels. They keep their size when the sprite is stretched.
    Vector4 border;
    /// Pivot as a fraction of the sprite's size. This point is placed at the sprite's position.
    Vector2 pivot{0.5f, 0.5f};

    FIELDS(SpriteInfo, texture, rect, border, pivot)
};

/// A rectangular part of an image.
class Sprite : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "sprite";
    /// Number of sprite pixels that cover one metre in a scene.
    static constexpr float kPixelsPerMetre = 100;

    /// Reads a file with a `SpriteInfo`, and loads the image from the same bundle. Throws `Error` if either fails.
    explicit Sprite(const AssetSource& source);
    /// If `info` has no rectangle, the sprite shows the whole image.
    explicit Sprite(std::shared_ptr<Texture> texture, SpriteInfo info = {});

    Texture* GetTexture() const { return mTexture.get(); }
    const Vector4& Rect() const { return mInfo.rect; }
    Vector2 Size() const { return {mInfo.rect.z, mInfo.rect.w}; }
    /// Returns the sprite's rectangle in texture coordinates, which start at the bottom left.
    Quillory::Rect UvRect() const;
    /// Returns the sprite's rectangle without its borders, in texture coordinates.
    Quillory::Rect InnerUvRect() const;
    const Vector4& Border() const { return mInfo.border; }
    Vector2 Pivot() const { return mInfo.pivot; }

private:
    SpriteInfo mInfo;
    std::shared_ptr<Texture> mTexture;
};

}  // namespace Quillory
