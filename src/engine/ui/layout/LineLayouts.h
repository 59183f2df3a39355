#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Quillory {

/// Base of rows and columns. Room goes to the children's least sizes, then to their preferred ones, then by weight.
class LineLayout : public LayoutGroup {
public:
    /// Along which the children follow each other.
    Axis Direction() const { return mDirection; }
    float Spacing() const { return mSpacing; }
    void SetSpacing(float spacing) { Set(mSpacing, spacing); }
    /// Whether it sets the children's size; else they keep their own.
    bool Controls(Axis axis) const { return axis == Axis::Horizontal ? mControlWidth : mControlHeight; }
    /// Whether every child takes a share of the spare room.
    bool Expands(Axis axis) const { return axis == Axis::Horizontal ? mExpandWidth : mExpandHeight; }

    FIELDS_AND_BASE(LineLayout, LayoutGroup, mSpacing, mControlWidth, mControlHeight, mExpandWidth, mExpandHeight)

protected:
    explicit LineLayout(Axis direction) : mDirection(direction) {}

    LayoutSizes MeasureChildren(Axis axis) override;
    void PlaceChildren(Axis axis) override;

private:
    LayoutSizes SizesOfChild(const RectTransform& child, Axis axis) const;
    /// In a cell of that size.
    void Place(const Child& child, Axis axis, float start, float cell) const;
    void PlaceInLine(Axis axis);
    void PlaceAcross(Axis axis);

    const Axis mDirection;
    float mSpacing = 0;
    bool mControlWidth = false, mControlHeight = false;
    bool mExpandWidth = false, mExpandHeight = false;
};

/// From left to right.
class RowLayout final : public LineLayout {
public:
    RowLayout() : LineLayout(Axis::Horizontal) {}
};

/// From the top down.
class ColumnLayout final : public LineLayout {
public:
    ColumnLayout() : LineLayout(Axis::Vertical) {}
};

}  // namespace Quillory
