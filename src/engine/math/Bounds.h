#pragma once

#include <span>

#include "engine/math/Ray.h"

namespace Quillory {

struct Matrix4x4;

/// An axis-aligned box. Points on its faces count as inside.
struct Bounds {
    Vector3 center;
    /// Half the size of the box.
    Vector3 extents;

    static Bounds OfSize(const Vector3& center, const Vector3& size) { return {center, size / 2}; }
    static Bounds MinMax(const Vector3& min, const Vector3& max) { return {(min + max) / 2, (max - min) / 2}; }
    /// Returns the smallest box that contains all points. If there are no points, returns a box of size 0 at the
    /// origin.
    static Bounds Around(std::span<const Vector3> points);

    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    Vector3 Size() const { return extents * 2; }

    void Encapsulate(const Vector3& point) { Encapsulate(Bounds{point, {}}); }
    void Encapsulate(const Bounds& other);
    /// Adds `amount` to the size along each axis.
    void Expand(float amount) { extents += Vector3::One() * (amount / 2); }
    /// Returns the axis-aligned bounding box of the transformed box.
    Bounds Transformed(const Matrix4x4& matrix) const;

    bool Contains(const Vector3& point) const { return Intersects({point, {}}); }
    bool Intersects(const Bounds& other) const {
        const Vector3 gap = Abs(other.center - center), reach = extents + other.extents;
        return gap.x <= reach.x && gap.y <= reach.y && gap.z <= reach.z;
    }
    /// Returns the distance at which the ray enters the box, or 0 if the ray starts inside. Empty if the ray misses the
    /// box.
    std::optional<float> IntersectRay(const Ray& ray) const;
    Vector3 ClosestPoint(const Vector3& point) const;
    bool operator==(const Bounds&) const = default;
};

}  // namespace Quillory
