/*
 * Ties a rectangle of pixels to a texture and converts it to texture coordinates. A sprite comes
 * either from a bundle, which must also contain its image, or from a texture in memory.
 */
#include "engine/render/materials/Sprite.h"

namespace Quillory {

Sprite::Sprite(const AssetSource& source) : SharedAsset(source.title) {
    const auto info = ReadRecord<SpriteInfo>(source.bytes, std::string(source.name));
    if (!info) throw Error("not a valid sprite");
    mInfo = *info;
    const auto image = source.bundle ? source.bundle->LoadAsset(mInfo.texture, &kAssetClass<Texture>) : nullptr;
    if (!image) throw Error("the image " + mInfo.texture + " is missing");
    mTexture = std::static_pointer_cast<Texture>(image->Value());
}

Sprite::Sprite(std::shared_ptr<Texture> texture, SpriteInfo info)
    : SharedAsset(need(texture.get(), "picture of a sprite").Name()),
      mInfo(std::move(info)),
      mTexture(std::move(texture)) {
    if (mInfo.rect == Vector4{}) mInfo.rect = {0, 0, float(mTexture->Width()), float(mTexture->Height())};
}

Rect Sprite::UvRect() const {
    // The size in an image file may be zero, so at least 1 is used as the divisor.
    const float width = std::max(mTexture->Width(), 1), height = std::max(mTexture->Height(), 1);
    const Vector4& rect = mInfo.rect;
    // The rectangle is measured from the top, but the result from the bottom. In an image 100
    // pixels high, a top of 10 and a height of 20 give a lower edge of 1 - 30 / 100 = 0.7.
    return {rect.x / width, 1 - (rect.y + rect.w) / height, rect.z / width, rect.w / height};
}

Rect Sprite::InnerUvRect() const {
    const Vector2 pixel{1.0f / std::max(mTexture->Width(), 1), 1.0f / std::max(mTexture->Height(), 1)};
    const Vector4& border = mInfo.border;
    const Quillory::Rect outer = UvRect();
    return Quillory::Rect::MinMax(outer.Min() + Scale({border.x, border.y}, pixel),
                                  outer.Max() - Scale({border.z, border.w}, pixel));
}

REGISTER_ASSET(Sprite)

}  // namespace Quillory
