#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Quillory {

/// Base class of rows and columns. Children get at least their minimum sizes, then grow towards their preferred sizes
/// as far as space allows. The remaining space is distributed by weight.
class LineLayout : public LayoutGroup {
public:
    /// Axis along which the children are lined up.
    Axis Direction() const { return mDirection; }
    float Spacing() const { return mSpacing; }
    void SetSpacing(float spacing) { Set(mSpacing, spacing); }
    /// Whether the layout sets the size of its children along an axis. If not, they keep their own size.
    bool Controls(Axis axis) const { return axis == Axis::Horizontal ? mControlWidth : mControlHeight; }
    /// Whether every child gets a share of the remaining space along an axis.
    bool Expands(Axis axis) const { return axis == Axis::Horizontal ? mExpandWidth : mExpandHeight; }

    FIELDS_AND_BASE(LineLayout, LayoutGroup, mSpacing, mControlWidth, mControlHeight, mExpandWidth, mExpandHeight)

protected:
    explicit LineLayout(Axis direction) : mDirection(direction) {}

    LayoutSizes MeasureChildren(Axis axis) override;
    void PlaceChildren(Axis axis) override;

private:
    LayoutSizes SizesOfChild(const RectTransform& child, Axis axis) const;
    /// Places the child in a cell that begins at `start` and has the size `cell`.
    void Place(const Child& child, Axis axis, float start, float cell) const;
    void PlaceInLine(Axis axis);
    void PlaceAcross(Axis axis);

    const Axis mDirection;
    float mSpacing = 0;
    bool mControlWidth = false, mControlHeight = false;
    bool mExpandWidth = false, mExpandHeight = false;
};

/// Arranges children from left to right.
class RowLayout final : public LineLayout {
public:
    RowLayout() : LineLayout(Axis::Horizontal) {}
};

/// Arranges children from top to bottom.
class ColumnLayout final : public LineLayout {
public:
    ColumnLayout() : LineLayout(Axis::Vertical) {}
};

}  // namespace Quillory
