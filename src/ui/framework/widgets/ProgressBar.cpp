#include "ui/framework/widgets/ProgressBar.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/RectTransform.h"

namespace Quillory {

namespace {

/// Returns the pixel column of a sliced sprite that is drawn `end` units from the bar's left edge.
float SpriteColumnAt(const Sprite& sprite, float end, float width) {
    const float left = sprite.Border().x, right = sprite.Border().z, size = sprite.Size().x;
    if (end < left) return end;
    if (width - end < right) return size - (width - end);
    const float middle = width - left - right;
    return middle > 0 ? left + (size - left - right) * (end - left) / middle : left;
}

}  // namespace

Image* ProgressBar::foreground() const {
    if (mForeground) return mForeground.Get();
    if (const Transform* child = GetTransform().Find("Foreground")) {
        mForeground = child->Object().GetComponent<Image>();
    }
    return mForeground.Get();
}

void ProgressBar::Awake() {
    if (!foreground() || mForeground->Type() != ImageType::Sliced) return;
    const AssetRef<Material> shared("Material/ProgressBar");
    if (!shared) return;
    mMaterial = std::make_shared<Material>(*shared);
    mForeground->SetMaterial(mMaterial);
}

void ProgressBar::SetValue(float value) {
    const float newValue = Clamp01(value);
    const bool changes = mValue != newValue;
    mValue = newValue;
    if (changes) Fresh();
}

float ProgressBar::CursorOffsetX() const {
    return need(foreground(), "foreground of the bar").Rectangle().Size().x * mValue;
}

void ProgressBar::Fresh() {
    Image* image = foreground();
    if (!image) return;
    if (image->Type() != ImageType::Sliced) return image->SetFillAmount(mValue);

    // Sliced images have no fill amount. Instead, the bar's material only draws the sprite up to a position in the
    // texture. The middle of the sprite is stretched, but its borders aren't, so this position isn't proportional to
    // the bar's value.
    const Sprite* sprite = image->ActiveSprite();
    if (!sprite || !mMaterial) return;
    const float filledWidth = CursorOffsetX();
    const float column = SpriteColumnAt(*sprite, filledWidth, image->Rectangle().Size().x);
    const float ratio = column / sprite->Size().x;

    // Inside a stencil mask, the image uses a copy of the material, so set the value in both.
    for (Material* material : {mMaterial.get(), &image->MaterialForRendering()}) {
        material->SetFloat("fillAmount", sprite->UvRect().x + ratio * sprite->UvRect().width);
    }
}

REGISTER_COMPONENT(ProgressBar)

}  // namespace Quillory
