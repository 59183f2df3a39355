#include "engine/ui/layout/LineLayouts.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/LayoutRebuilder.h"

namespace Quillory {

LayoutSizes LineLayout::SizesOfChild(const RectTransform& child, Axis axis) const {
    // A `ContentSizeFitter` on the child runs later and takes precedence, so use the size that it will set.
    const ContentSizeFitter* fitter = child.roles.fitter.Get();
    std::optional<float> fixed = fitter && fitter->Enabled() ? fitter->FittedSize(axis) : std::nullopt;
    if (!fixed && !Controls(axis)) fixed = Along(child.SizeDelta(), axis);
    LayoutSizes sizes = fixed ? LayoutSizes{*fixed, *fixed, 0} : LayoutRebuilder::SizesOf(child, axis);
    if (Expands(axis)) sizes.flexible = std::max(sizes.flexible, 1.0f);
    return sizes;
}

// Returns the sizes that all children need together, including the padding and the spacing between them.
LayoutSizes LineLayout::MeasureChildren(Axis axis) {
    // Along the line, the sizes of the children add up. Across it, the largest child determines the size.
    const bool isAlongLine = axis == mDirection;
    const auto combine = [&](float& total, float size) { total = isAlongLine ? total + size : std::max(total, size); };

    LayoutSizes total{0, 0, 0};
    for (Child& child : mChildren) {
        child.sizes = SizesOfChild(*child.rectangle, axis);
        combine(total.min, child.sizes.min);
        combine(total.preferred, child.sizes.preferred);
        combine(total.flexible, child.sizes.flexible);
    }
    float fixed = Padding().Sum(axis);
    if (isAlongLine && !mChildren.empty()) fixed += mSpacing * float(mChildren.size() - 1);
    return {total.min + fixed, total.preferred + fixed, total.flexible};
}

void LineLayout::PlaceChildren(Axis axis) {
    if (axis == mDirection) {
        PlaceInLine(axis);
    } else {
        PlaceAcross(axis);
    }
}

void LineLayout::Place(const Child& child, Axis axis, float start, float cell) const {
    if (!child.rectangle) return;
    const ContentSizeFitter* fitter = child.rectangle->roles.fitter.Get();
    const bool fitted = fitter && fitter->Enabled() && fitter->Fit(axis) != FitMode::None;
    const float size = Controls(axis) && !fitted ? cell : child.sizes.preferred;
    child.rectangle->SetInsetAndSize(axis, start + (cell - size) * FreeSpaceBefore(ChildAlignment(), axis), size);
}

// Places the children one after another. Each gets a cell, whose size depends on how much room there is.
void LineLayout::PlaceInLine(Axis axis) {
    // If there is not enough room for the preferred sizes, all children are between their minimum and their preferred
    // size: `towardsPreferred` is 0 for the minimum, and 1 for the preferred size. It is never below 0, so if there
    // isn't even room for the minimum sizes, the last children are beyond the end. `mMeasured` includes padding and
    // spacing.
    const float room = Along(Rectangle().Size(), axis);
    const float towardsPreferred =
        mMeasured.min < mMeasured.preferred ? InverseLerp(mMeasured.min, mMeasured.preferred, room) : 1;

    // If there is more room, the flexible children share the rest.
    const float spare = room - mMeasured.preferred;
    const float sparePerFlexible = spare > 0 && mMeasured.flexible > 0 ? spare / mMeasured.flexible : 0;

    // If the content is too long, ignore the alignment and start at the beginning, so that a scroll view can reach all
    // of it.
    float start = Padding().Start(axis);
    if (spare > 0 && sparePerFlexible == 0) start = StartOffset(axis, mMeasured.preferred - Padding().Sum(axis));
    for (const Child& child : mChildren) {
        const float cell =
            Lerp(child.sizes.min, child.sizes.preferred, towardsPreferred) + child.sizes.flexible * sparePerFlexible;
        Place(child, axis, start, cell);
        start += cell + mSpacing;
    }
}

void LineLayout::PlaceAcross(Axis axis) {
    const float room = Along(Rectangle().Size(), axis) - Padding().Sum(axis);
    for (const Child& child : mChildren) {
        const float preferred = child.sizes.flexible > 0 ? room : std::min(room, child.sizes.preferred);
        const float cell = std::max(preferred, child.sizes.min);
        Place(child, axis, StartOffset(axis, cell), cell);
    }
}

REGISTER_COMPONENT(RowLayout)
REGISTER_COMPONENT(ColumnLayout)

}  // namespace Quillory
