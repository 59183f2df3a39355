#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Quillory {

ENUM_NAMES(Axis, "horizontal", "vertical")

enum class GridConstraint { Flexible, Columns, Rows };
ENUM_NAMES(GridConstraint, "flexible", "columns", "rows")

/// Arranges children in cells of equal size, starting at the top left.
class GridLayout final : public LayoutGroup {
public:
    Vector2 CellSize() const { return mCell; }
    void SetCellSize(Vector2 size) { Set(mCell, size); }
    Vector2 Spacing() const { return mSpacing; }
    /// Axis along which cells are filled first.
    Axis StartAxis() const { return mStartAxis; }
    void SetStartAxis(Axis axis) { Set(mStartAxis, axis); }
    /// Determines what `ConstraintCount` sets: the number of columns, or the number of rows. A flexible grid ignores
    /// `ConstraintCount`, and has as many columns or rows as fit into its rectangle.
    GridConstraint Constraint() const { return mConstraint; }
    void SetConstraint(GridConstraint constraint) { Set(mConstraint, constraint); }
    /// Number of columns or rows, unless the grid is flexible. Always at least 1.
    int ConstraintCount() const { return std::max(mCount, 1); }
    void SetConstraintCount(int count) { Set(mCount, count); }

    FIELDS_AND_BASE(GridLayout, LayoutGroup, mCell, mSpacing, mStartAxis, mConstraint, mCount)

protected:
    LayoutSizes MeasureChildren(Axis axis) override;
    void PlaceChildren(Axis axis) override;

private:
    /// Returns the number of cells next to each other along an axis: the number of columns for the horizontal axis, and
    /// the number of rows for the vertical axis.
    int CellsAlong(Axis axis) const;
    /// Returns how many cells fit into the rectangle along an axis; at least 1.
    int CellsThatFit(Axis axis) const;
    /// Returns the number of lines (rows or columns) that all children need if each line has `cellsPerLine` cells.
    int LineCount(int cellsPerLine) const;
    /// Sets the position and size of all cells along an axis.
    void PlaceCells(Axis axis, int cellsPerLine);
    /// Returns the length of a number of cells along an axis, including the spacing between them.
    float LengthOf(int cells, Axis axis) const;

    Vector2 mCell{100, 100};
    Vector2 mSpacing;
    Axis mStartAxis = Axis::Horizontal;
    GridConstraint mConstraint = GridConstraint::Flexible;
    int mCount = 2;
};

}  // namespace Quillory
