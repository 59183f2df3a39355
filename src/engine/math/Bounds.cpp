#include "engine/math/Bounds.h"

#include <algorithm>
#include <limits>

#include "engine/math/Matrix4x4.h"

namespace Quillory {

Bounds Bounds::Around(std::span<const Vector3> points) {
    if (points.empty()) return {};
    Vector3 low = points[0], high = low;
    for (const Vector3& point : points) {
        low = Quillory::Min(low, point);
        high = Quillory::Max(high, point);
    }
    return MinMax(low, high);
}

void Bounds::Encapsulate(const Bounds& other) {
    *this = MinMax(Quillory::Min(Min(), other.Min()), Quillory::Max(Max(), other.Max()));
}

Bounds Bounds::Transformed(const Matrix4x4& matrix) const {
    Vector3 reach;
    for (int axis = 0; axis < 3; ++axis) reach += Abs(matrix.Column(axis).Xyz() * extents[axis]);
    return {matrix.MultiplyPoint3x4(center), reach};
}

std::optional<float> Bounds::IntersectRay(const Ray& ray) const {
    // On each axis, the ray is between the two faces of the box for a certain range of distances. It is inside the box
    // where these three ranges overlap: from `enter` to `leave`.
    float enter = 0, leave = std::numeric_limits<float>::infinity();
    for (int axis = 0; axis < 3; ++axis) {
        // Positions of the faces on this axis, relative to the start of the ray.
        const float low = Min()[axis] - ray.origin[axis], high = Max()[axis] - ray.origin[axis];
        // Movement of the ray on this axis, per metre of its length.
        const float speed = ray.direction[axis];
        if (speed == 0) {
            // The ray is parallel to these faces, so it is either always or never between them.
            if (low > 0 || high < 0) return std::nullopt;
            continue;
        }
        const float toLow = low / speed, toHigh = high / speed;
        enter = std::max(enter, std::min(toLow, toHigh));
        leave = std::min(leave, std::max(toLow, toHigh));
    }
    return enter <= leave ? std::optional(enter) : std::nullopt;
}

Vector3 Bounds::ClosestPoint(const Vector3& point) const {
    return Quillory::Min(Quillory::Max(point, Min()), Max());
}

}  // namespace Quillory
