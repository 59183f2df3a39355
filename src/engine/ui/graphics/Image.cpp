#include "engine/ui/graphics/Image.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/graphics/ImageMeshes.h"

namespace Quillory {

namespace {

/// Returns the width of the left and right border together, and the height of the lower and upper one.
Vector2 BorderSize(const Sprite& sprite) {
    const Vector4& border = sprite.Border();
    return {border.x + border.z, border.y + border.w};
}

}  // namespace

Sprite* Image::ActiveSprite() const {
    Sprite* sprite = mOverrideSprite.Get();
    return sprite ? sprite : mSprite.Get();
}

const Texture* Image::MainTexture() const {
    const Sprite* sprite = ActiveSprite();
    return sprite ? sprite->GetTexture() : nullptr;
}

void Image::Replace(AssetRef<Sprite>& field, AssetRef<Sprite> sprite) {
    const AssetRef<Sprite> before = std::exchange(field, std::move(sprite));
    if (before.Get() != field.Get()) SetAllDirty();
}

bool Image::HasBorder() const {
    const Sprite* sprite = ActiveSprite();
    return sprite && sprite->Border() != Vector4{};
}

ImageType Image::Type() const {
    return mType.value_or(HasBorder() ? ImageType::Sliced : ImageType::Simple);
}

void Image::SetNativeSize() {
    const Sprite* sprite = ActiveSprite();
    if (!sprite) return;
    Rectangle().SetAnchorMax(Rectangle().AnchorMin());
    Rectangle().SetSizeDelta(sprite->Size() / PixelsPerUnit());
}

LayoutSizes Image::Measure(Axis axis) {
    const Sprite* sprite = ActiveSprite();
    if (!sprite) return {.min = 0, .preferred = 0};
    // The inner area of a sliced or tiled image can have any size, so only its borders need space.
    const bool stretches = Type() == ImageType::Sliced || Type() == ImageType::Tiled;
    const Vector2 pixels = stretches && HasBorder() ? BorderSize(*sprite) : sprite->Size();
    return {.min = 0, .preferred = Along(pixels, axis) / PixelsPerUnit()};
}

Rect Image::DrawnRect() const {
    const Rect rect = Rectangle().GetRect();
    const Sprite* sprite = ActiveSprite();
    if (!mPreserveAspect || !sprite || !(sprite->Size().x > 0 && sprite->Size().y > 0)) return rect;
    const Vector2 size = sprite->Size() * std::min(rect.width / sprite->Size().x, rect.height / sprite->Size().y);
    const Vector2 corner = rect.Min() + Scale(rect.Size() - size, Rectangle().Pivot());
    return {corner.x, corner.y, size.x, size.y};
}

// Creates the triangles that show the sprite: stretched, with fixed borders, repeated, or only a part of it.
void Image::OnPopulateMesh(VertexStream& mesh) {
    const ImageType type = Type();
    const bool stretches = type == ImageType::Sliced || type == ImageType::Tiled;
    // `DrawnRect` may be smaller, to preserve the proportions of the sprite.
    ImageMeshes image{stretches ? Rectangle().GetRect() : DrawnRect(), GetColor()};
    if (const Sprite* sprite = ActiveSprite()) {
        image.outerUV = sprite->UvRect();
        image.innerUV = sprite->InnerUvRect();
        image.border = sprite->Border() * (1 / PixelsPerUnit());
        image.tile = (sprite->Size() - BorderSize(*sprite)) / PixelsPerUnit();
    }
    // `mFillCenter` only applies to images with a border. Others consist of nothing but the centre.
    if (type == ImageType::Sliced && HasBorder()) return image.Sliced(mesh, mFillCenter);
    if (type == ImageType::Tiled) return image.Tiled(mesh, mFillCenter || !HasBorder());
    if (type != ImageType::Filled || FillAmount() == 1) return image.Simple(mesh);

    if (FillAmount() == 0) return;
    if (mFillMethod == FillMethod::Radial) return image.Radial(mesh, mFillOrigin, mClockwise, FillAmount());
    const bool isHorizontal = mFillMethod == FillMethod::Horizontal;
    const Axis axis = isHorizontal ? Axis::Horizontal : Axis::Vertical;
    const FillOrigin farEnd = isHorizontal ? FillOrigin::Right : FillOrigin::Top;
    image.Bar(mesh, axis, /*fromEnd=*/mFillOrigin == farEnd, FillAmount());
}

REGISTER_COMPONENT(Image)

}  // namespace Quillory
