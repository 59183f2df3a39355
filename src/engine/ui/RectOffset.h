#pragma once

#include "engine/content/FieldList.h"
#include "engine/ui/Axis.h"

namespace Quillory {

/// Margins inside a rectangle. Stored as a single number, as [horizontal, vertical] or as [left, top, right, bottom].
struct RectOffset {
    float left = 0, top = 0, right = 0, bottom = 0;

    bool operator==(const RectOffset&) const = default;

    /// Returns the left or top margin.
    float Start(Axis axis) const { return axis == Axis::Horizontal ? left : top; }
    float Sum(Axis axis) const { return axis == Axis::Horizontal ? left + right : top + bottom; }
};

template <>
struct FieldValue<RectOffset> {
    static bool Read(const Json& json, RectOffset& value, FieldContext& context);
    static Json Write(const RectOffset& value, const FieldContext& context);
};

}  // namespace Quillory
