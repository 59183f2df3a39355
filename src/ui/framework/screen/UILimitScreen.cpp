#include "ui/framework/screen/UILimitScreen.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/LayoutRebuilder.h"

namespace Quillory {

void UILimitScreen::Limit() {
    const float overlap = bottomLimt->Position().y - limitUIBottom->Position().y;
    if (overlap <= 0) return;
    limitUI->Translate({0, overlap, 0}, Space::World);
    mShift += overlap;
}

void UILimitScreen::OnDisable() {
    if (limitUI && mShift > 0) limitUI->Translate({0, -mShift, 0}, Space::World);
    mShift = 0;
}

void UILimitScreen::LimitUI2Screen(SceneObject& object) {
    const bool hasFixedSize = !contentSizeFitter;
    if (hasFixedSize) {
        Limit();
        object.SetActive(true);
        return;
    }

    // The panel's size depends on its content. Normally, layouts are only updated at the end of the frame. Update them
    // now, so that `Limit` measures the new size.
    if (RectTransform* rect = RectTransform::Of(object.GetTransform())) LayoutRebuilder::RebuildNow(*rect);
    object.SetActive(true);

    // Update all parts again, because the first update had no effect on objects that weren't active yet.
    if (!rects) {
        const auto descendants = object.GetComponentsInChildren<RectTransform>(/*withInactive=*/true);
        rects.emplace(descendants.begin(), descendants.end());
    }
    for (const Ref<RectTransform>& rect : *rects) {
        if (rect) LayoutRebuilder::RebuildNow(*rect);
    }
    Limit();
}

REGISTER_COMPONENT(UILimitScreen)

}  // namespace Quillory
