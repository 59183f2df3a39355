#include "engine/ui/layout/GridLayout.h"

#include <climits>

#include "engine/scene/ComponentClass.h"

namespace Quillory {

int GridLayout::LineCount(int cellsPerLine) const {
    return static_cast<int>((mChildren.size() + cellsPerLine - 1) / cellsPerLine);
}

int GridLayout::CellsThatFit(Axis axis) const {
    const float step = Along(mCell + mSpacing, axis);
    if (!(step > 0)) return INT_MAX;
    // Allow for rounding errors. Otherwise, a rectangle that was fitted to three cells might only have room for two.
    const float room = Along(Rectangle().Size(), axis) - Padding().Sum(axis) + Along(mSpacing, axis) + 0.001f;
    return std::max(1, ToInt(room / step));
}

int GridLayout::CellsAlong(Axis axis) const {
    // Along one axis, the number of cells is limited. Along the other one, there are as many as necessary.
    Axis limitedAxis = mStartAxis;
    if (mConstraint == GridConstraint::Columns) limitedAxis = Axis::Horizontal;
    if (mConstraint == GridConstraint::Rows) limitedAxis = Axis::Vertical;
    const int limit = mConstraint == GridConstraint::Flexible ? CellsThatFit(limitedAxis) : ConstraintCount();
    return axis == limitedAxis ? limit : LineCount(limit);
}

float GridLayout::LengthOf(int cells, Axis axis) const {
    return cells > 0 ? Along(mCell + mSpacing, axis) * float(cells) - Along(mSpacing, axis) : 0;
}

LayoutSizes GridLayout::MeasureChildren(Axis axis) {
    const float padding = Padding().Sum(axis);
    if (mConstraint == GridConstraint::Flexible && axis == mStartAxis) {
        // The grid adapts to any size that has room for one cell. Prefer as many columns as rows.
        const int square = ToInt(std::ceil(std::sqrt(double(mChildren.size()))));
        return {.min = padding + LengthOf(1, axis), .preferred = padding + LengthOf(std::max(square, 1), axis)};
    }
    const float size = padding + LengthOf(CellsAlong(axis), axis);
    return {.min = size, .preferred = size};
}

void GridLayout::PlaceChildren(Axis axis) {
    const int count = static_cast<int>(mChildren.size());
    if (count == 0) return;
    // A line is a row if cells are filled horizontally first; otherwise, it is a column.
    const int cellsPerLine = std::clamp(CellsAlong(mStartAxis), 1, count);
    // This function is called for the horizontal axis first, and for the vertical one when the grid's height is known.
    // The height may change the number of columns, so place the cells horizontally again.
    if (axis == Axis::Vertical) PlaceCells(Axis::Horizontal, cellsPerLine);
    PlaceCells(axis, cellsPerLine);
}

void GridLayout::PlaceCells(Axis axis, int cellsPerLine) {
    const bool isAlongLine = axis == mStartAxis;
    const int cells = isAlongLine ? cellsPerLine : LineCount(cellsPerLine);
    const float start = StartOffset(axis, LengthOf(cells, axis));
    for (int i = 0; i < std::ssize(mChildren); ++i) {
        const int cell = isAlongLine ? i % cellsPerLine : i / cellsPerLine;
        const float offset = Along(mCell + mSpacing, axis) * float(cell);
        RectTransform* child = mChildren[i].rectangle.Get();
        if (child) child->SetInsetAndSize(axis, start + offset, Along(mCell, axis));
    }
}

REGISTER_COMPONENT(GridLayout)

}  // namespace Quillory
