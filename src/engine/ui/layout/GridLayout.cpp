#include "engine/ui/layout/GridLayout.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

int GridLayout::LinesFor(int perLine) const {
    return static_cast<int>((mChildren.size() + perLine - 1) / perLine);
}

int GridLayout::FittingAlong(Axis axis) const {
    const float step = Along(mCell + mSpacing, axis);
    if (!(step > 0)) return INT_MAX;
    // Allow for rounding errors. Otherwise, a rectangle that was fitted to three cells might only have room for two.
    const float room = Along(Rectangle().Size(), axis) - Padding().Sum(axis) + Along(mSpacing, axis) + 0.001f;
    return std::max(1, ToInt(room / step));
}

int GridLayout::LinesAlong(Axis axis) const {
    const Axis limited = mConstraint == GridConstraint::Flexible  ? mStartAxis
                         : mConstraint == GridConstraint::Columns ? Axis::Horizontal
                                                                  : Axis::Vertical;
    const int limit = mConstraint == GridConstraint::Flexible ? FittingAlong(limited) : ConstraintCount();
    return axis == limited ? limit : LinesFor(limit);
}

float GridLayout::Extent(Axis axis, int lines) const {
    return lines > 0 ? Along(mCell + mSpacing, axis) * float(lines) - Along(mSpacing, axis) : 0;
}

LayoutSizes GridLayout::MeasureChildren(Axis axis) {
    const float padding = Padding().Sum(axis);
    if (mConstraint == GridConstraint::Flexible && axis == mStartAxis) {
        const int square = ToInt(std::ceil(std::sqrt(double(mChildren.size()))));
        return {padding + Extent(axis, 1), padding + Extent(axis, std::max(square, 1)), -1};
    }
    const float size = padding + Extent(axis, LinesAlong(axis));
    return {size, size, -1};
}

void GridLayout::PlaceChildren(Axis axis) {
    const int count = static_cast<int>(mChildren.size());
    if (count == 0) return;
    const int perLine = std::clamp(LinesAlong(mStartAxis), 1, count);
    // If the grid is filled from top to bottom, the number of columns depends on the height. Place the columns again
    // once the height is set.
    for (const Axis placed : kAxes) {
        if (placed > axis) break;
        const bool first = placed == mStartAxis;
        const float start = StartOffset(placed, Extent(placed, first ? perLine : LinesFor(perLine)));
        for (int i = 0; i < count; ++i) {
            const float offset = Along(mCell + mSpacing, placed) * float(first ? i % perLine : i / perLine);
            RectTransform* child = mChildren[i].rectangle.Get();
            if (child) child->SetInsetAndSize(placed, start + offset, Along(mCell, placed));
        }
    }
}

REGISTER_COMPONENT(GridLayout)

}  // namespace Quillory
