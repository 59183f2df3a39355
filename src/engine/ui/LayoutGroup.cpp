#include "engine/ui/LayoutGroup.h"

#include "engine/ui/LayoutRebuilder.h"

namespace Quillory {

// Returns the sizes that the children need along an axis. Callbacks may call this at any time.
LayoutSizes LayoutGroup::Measure(Axis axis) {
    // `PlaceChildren` is running, and has moved a child whose callback measures this group. Don't measure again,
    // because `PlaceChildren` still needs `mChildren`. The callback receives the last result, even if it asks for the
    // other axis.
    if (mPlacing) return mMeasured;

    // During a layout pass, the children are only measured once for each axis.
    const uint64_t pass = LayoutRebuilder::Pass();
    const bool isLayoutPass = pass != 0;
    if (isLayoutPass && pass == mMeasuredInPass && axis == mMeasuredAxis) return mMeasured;

    mChildren.clear();
    for (const Transform* child : GetTransform().Children()) {
        // Skip children that are about to be destroyed. Otherwise, code that refills a list and scrolls to its end
        // would also count the old rows.
        const bool counts = child->Object().ActiveInHierarchy() && !child->Object().IsDoomed();
        RectTransform* rectangle = counts ? RectTransform::Of(*child) : nullptr;
        if (!rectangle) continue;
        const auto* element = rectangle->GetComponent<LayoutElement>();
        if (!element || !element->Enabled() || !element->IgnoreLayout()) mChildren.push_back({rectangle, {}});
    }
    mMeasured = MeasureChildren(axis);
    mMeasuredInPass = pass;
    mMeasuredAxis = axis;
    return mMeasured;
}

void LayoutGroup::Arrange(Axis axis) {
    if (mPlacing) return;
    Measure(axis);
    mPlacing = true;
    PlaceChildren(axis);
    mPlacing = false;
}

float LayoutGroup::StartOffset(Axis axis, float size) const {
    const float spare = Along(Rectangle().Size(), axis) - mPadding.Sum(axis) - size;
    return mPadding.Start(axis) + spare * FreeSpaceBefore(mAlign, axis);
}

void LayoutGroup::OnEnable() {
    Rectangle().roles.layout = this;
    MarkLayout();
}

}  // namespace Quillory
