#pragma once

#include <span>

#include "engine/math/Ray.h"

namespace Quillory {

struct Matrix4x4;

/// A box along the axes. Its faces belong to it.
struct Bounds {
    Vector3 center;
    /// Half the size.
    Vector3 extents;

    static Bounds OfSize(const Vector3& center, const Vector3& size) { return {center, size / 2}; }
    static Bounds MinMax(const Vector3& min, const Vector3& max) { return {(min + max) / 2, (max - min) / 2}; }
    /// A point at the origin for none.
    static Bounds Around(std::span<const Vector3> points);

    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    Vector3 Size() const { return extents * 2; }

    void Encapsulate(const Vector3& point) { Encapsulate(Bounds{point, {}}); }
    void Encapsulate(const Bounds& other);
    /// Adds to the size along each axis.
    void Expand(float amount) { extents += Vector3::One() * (amount / 2); }
    /// The box around this one after the change of space.
    Bounds Transformed(const Matrix4x4& matrix) const;

    bool Contains(const Vector3& point) const { return Intersects({point, {}}); }
    bool Intersects(const Bounds& other) const {
        const Vector3 gap = Abs(other.center - center), reach = extents + other.extents;
        return gap.x <= reach.x && gap.y <= reach.y && gap.z <= reach.z;
    }
    /// How far along the ray it is entered; 0 from inside.
    std::optional<float> IntersectRay(const Ray& ray) const;
    Vector3 ClosestPoint(const Vector3& point) const;
    bool operator==(const Bounds&) const = default;
};

}  // namespace Quillory
