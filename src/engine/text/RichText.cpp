#include "engine/text/RichText.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void RichText::SetSprites(AssetRef<SpriteSet> sprites) {
    mSprites = std::move(sprites);
    SetAllDirty();
}

std::optional<std::string> RichText::LinkAt(Vector2 pixel, const Camera* camera) const {
    const std::optional<Vector2> point = Rectangle().ScreenToLocalPoint(pixel, camera);
    const std::optional<std::string_view> link = point ? Layout().LinkAt(*point) : std::nullopt;
    return link ? std::optional(std::string(*link)) : std::nullopt;
}

// Returns the settings for the layout: those of every label, and those that only rich text has.
TextSettings RichText::Settings() const {
    TextSettings settings = Label::Settings();
    if (IsRichText()) settings.tags = mOnlySpriteTags ? TagSet::OnlySprites : TagSet::Rich;
    settings.sprites = mSprites.Get();
    // The order in `mMargin` is left, top, right, bottom.
    const Vector2 bottomLeftMargin{mMargin.x, mMargin.w}, topRightMargin{mMargin.z, mMargin.y};
    const Rect& box = settings.box;
    settings.box = Rect::MinMax(box.Min() + bottomLeftMargin, box.Max() - topRightMargin);

    // Both fields are percentages.
    settings.lineSpacing += mExtraLineSpacing / 100;
    settings.maxNarrowing = mWidthAdjustment / 100;
    return settings;
}

const Texture* RichText::MainTexture() const {
    const SpriteSet* sprites = mSprites.Get();
    return sprites ? sprites->GetTexture() : nullptr;
}

REGISTER_COMPONENT(RichText)

}  // namespace Quillory
