#pragma once

#include <algorithm>

#include "engine/math/Vector.h"

namespace Quillory {

/// An axis-aligned rectangle. `x` and `y` are the minimum coordinates.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    static Rect MinMax(Vector2 min, Vector2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }

    float XMax() const { return x + width; }
    float YMax() const { return y + height; }
    Vector2 Min() const { return {x, y}; }
    Vector2 Max() const { return {XMax(), YMax()}; }
    Vector2 Size() const { return {width, height}; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    bool Empty() const { return !(width > 0 && height > 0); }

    /// Returns whether the point is inside. The edges at `x` and `y` belong to the rectangle; the opposite edges don't.
    bool Contains(Vector2 point) const { return point.x >= x && point.x < XMax() && point.y >= y && point.y < YMax(); }
    bool Overlaps(const Rect& b) const { return b.XMax() > x && b.x < XMax() && b.YMax() > y && b.y < YMax(); }
    /// Returns an empty rectangle if the two don't overlap.
    Rect Intersection(const Rect& b) const {
        const Vector2 low{std::max(x, b.x), std::max(y, b.y)};
        return MinMax(low, {std::max(low.x, std::min(XMax(), b.XMax())), std::max(low.y, std::min(YMax(), b.YMax()))});
    }
    bool operator==(const Rect&) const = default;
};

}  // namespace Quillory
