#include "engine/ui/graphics/Image.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/graphics/ImageMeshes.h"

namespace Quillory {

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
    if (!sprite) return {0, 0, -1};
    const Vector4& border = sprite->Border();
    const bool stretches = Type() == ImageType::Sliced || Type() == ImageType::Tiled;
    const Vector2 size = stretches && HasBorder() ? Vector2{border.x + border.z, border.y + border.w} : sprite->Size();
    return {0, Along(size, axis) / PixelsPerUnit(), -1};
}

Rect Image::DrawnRect() const {
    const Rect rect = Rectangle().GetRect();
    const Sprite* sprite = ActiveSprite();
    if (!mPreserveAspect || !sprite || !(sprite->Size().x > 0 && sprite->Size().y > 0)) return rect;
    const Vector2 size = sprite->Size() * std::min(rect.width / sprite->Size().x, rect.height / sprite->Size().y);
    const Vector2 corner = rect.Min() + Scale(rect.Size() - size, Rectangle().Pivot());
    return {corner.x, corner.y, size.x, size.y};
}

void Image::OnPopulateMesh(VertexStream& mesh) {
    const ImageType type = Type();
    const bool stretches = type == ImageType::Sliced || type == ImageType::Tiled;
    ImageMeshes image{stretches ? Rectangle().GetRect() : DrawnRect(), GetColor()};
    if (const Sprite* sprite = ActiveSprite()) {
        const Vector4& border = sprite->Border();
        image.outerUV = sprite->UvRect();
        image.innerUV = sprite->InnerUvRect();
        image.border = border * (1 / PixelsPerUnit());
        image.tile = (sprite->Size() - Vector2{border.x + border.z, border.y + border.w}) / PixelsPerUnit();
    }
    if (type == ImageType::Sliced && HasBorder()) return image.Sliced(mesh, mFillCenter);
    if (type == ImageType::Tiled) return image.Tiled(mesh, mFillCenter || !HasBorder());
    if (type != ImageType::Filled || FillAmount() == 1) return image.Simple(mesh);
    if (FillAmount() == 0) return;
    if (mFillMethod == FillMethod::Radial) return image.Radial(mesh, mFillOrigin, mClockwise, FillAmount());
    const bool across = mFillMethod == FillMethod::Horizontal;
    image.Bar(mesh, across ? Axis::Horizontal : Axis::Vertical,
              mFillOrigin == (across ? FillOrigin::Right : FillOrigin::Top), FillAmount());
}

REGISTER_COMPONENT(Image)

}  // namespace Quillory
