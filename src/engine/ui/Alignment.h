#pragma once

#include "engine/content/EnumNames.h"
#include "engine/ui/Axis.h"

namespace Quillory {

/// Where to place content in a larger rectangle.
enum class Alignment { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };
ENUM_NAMES(Alignment, "top-left", "top", "top-right", "left", "center", "right", "bottom-left", "bottom",
           "bottom-right")

/// Returns the fraction of the free space that is to the left of the content or, for the vertical axis, above it.
inline float FreeSpaceBefore(Alignment alignment, Axis axis) {
    const int index = static_cast<int>(alignment);
    return float(axis == Axis::Horizontal ? index % 3 : index / 3) / 2;
}

/// Converts an alignment to a pivot: (0, 0) is bottom left, (1, 1) is top right.
inline Vector2 PivotOf(Alignment alignment) {
    return {FreeSpaceBefore(alignment, Axis::Horizontal), 1 - FreeSpaceBefore(alignment, Axis::Vertical)};
}

}  // namespace Quillory
