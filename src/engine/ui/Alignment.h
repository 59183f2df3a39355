#pragma once

#include "engine/content/EnumNames.h"
#include "engine/ui/Axis.h"

namespace Quillory {

/// Where something stands in a larger rectangle.
enum class Alignment { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };
ENUM_NAMES(Alignment, "top-left", "top", "top-right", "left", "center", "right", "bottom-left", "bottom",
           "bottom-right")

/// The part of the spare room that lies to its left, or above it.
inline float PartBefore(Alignment alignment, Axis axis) {
    const int place = static_cast<int>(alignment);
    return float(axis == Axis::Horizontal ? place % 3 : place / 3) / 2;
}

/// From the bottom left.
inline Vector2 PivotOf(Alignment alignment) {
    return {PartBefore(alignment, Axis::Horizontal), 1 - PartBefore(alignment, Axis::Vertical)};
}

}  // namespace Quillory
