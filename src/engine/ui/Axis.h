/*
 * Lets the same code handle both directions, by selecting a vector's component with an axis value.
 */
#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

// The values are indices into `Vector2`, so horizontal must stay first.
enum class Axis { Horizontal, Vertical };

inline constexpr Axis kAxes[] = {Axis::Horizontal, Axis::Vertical};

inline float& Along(Vector2& v, Axis axis) {
    return v[static_cast<int>(axis)];
}
inline float Along(const Vector2& v, Axis axis) {
    return v[static_cast<int>(axis)];
}
inline Axis Across(Axis axis) {
    return axis == Axis::Horizontal ? Axis::Vertical : Axis::Horizontal;
}

}  // namespace Quillory
