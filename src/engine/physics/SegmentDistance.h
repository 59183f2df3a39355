#pragma once

#include <LinearMath/btTransform.h>

#include <array>
#include <cmath>

namespace Quillory {

/// A vector in double precision. Near the far ends of a long shape, single precision would be off by millimetres.
struct Vector3d {
    double x = 0, y = 0, z = 0;

    Vector3d() = default;
    Vector3d(double x, double y, double z) : x(x), y(y), z(z) {}
    Vector3d(const btVector3& v) : x(v.x()), y(v.y()), z(v.z()) {}

    btVector3 Rounded() const { return {static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)}; }
    double operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    Vector3d operator+(const Vector3d& b) const { return {x + b.x, y + b.y, z + b.z}; }
    Vector3d operator-(const Vector3d& b) const { return {x - b.x, y - b.y, z - b.z}; }
    Vector3d operator*(double scale) const { return {x * scale, y * scale, z * scale}; }
    double Dot(const Vector3d& b) const { return x * b.x + y * b.y + z * b.z; }
    Vector3d Cross(const Vector3d& b) const { return {y * b.z - z * b.y, z * b.x - x * b.z, x * b.y - y * b.x}; }
    double Length() const { return std::sqrt(Dot(*this)); }
    /// Converts a direction from world space to a local space. The columns of `axes` are the axes of the local space.
    Vector3d Along(const btMatrix3x3& axes) const {
        return Vector3d(axes[0]) * x + Vector3d(axes[1]) * y + Vector3d(axes[2]) * z;
    }
};

struct Segment {
    Vector3d from, to;

    Segment operator+(const Vector3d& shift) const { return {from + shift, to + shift}; }
};

/// A triangle, clockwise as seen from outside.
struct Facet {
    explicit Facet(const btVector3* points);

    /// Returns the signed distance from the triangle's plane; negative behind the triangle.
    double Height(const Vector3d& point) const { return normal.Dot(point - corners[0]); }
    /// Returns whether the point, projected onto the plane, is inside the triangle or at most `slack` outside it.
    bool Covers(const Vector3d& point, double slack = 0) const;

    std::array<Vector3d, 3> corners;
    /// Unit vector. Zero if the triangle has no area.
    Vector3d normal;
};

/// The shortest connection between a shape and a line segment.
struct SegmentDistance {
    /// The point of the shape that is nearest to the segment.
    Vector3d point;
    /// Vector from `point` to the nearest point of the segment. Zero if the shape and the segment touch.
    Vector3d offset;

    /// Returns the gap between a segment and a box that is centred at the origin. `half` is half the size of the box.
    static SegmentDistance ToBox(const Segment& segment, const Vector3d& half);
    /// Returns the gap between two segments. `point` is on `shape`.
    static SegmentDistance ToSegment(const Segment& segment, const Segment& shape);
    /// Returns the gap between a segment and a triangle.
    static SegmentDistance ToFacet(const Segment& segment, const Facet& facet);
};

}  // namespace Quillory
