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
    float enter = 0, leave = std::numeric_limits<float>::infinity();
    for (int axis = 0; axis < 3; ++axis) {
        const float low = Min()[axis] - ray.origin[axis], high = Max()[axis] - ray.origin[axis];
        const float speed = ray.direction[axis];
        if (speed == 0) {
            if (low > 0 || high < 0) return std::nullopt;
            continue;
        }
        enter = std::max(enter, std::min(low / speed, high / speed));
        leave = std::min(leave, std::max(low / speed, high / speed));
    }
    return enter <= leave ? std::optional(enter) : std::nullopt;
}

Vector3 Bounds::ClosestPoint(const Vector3& point) const {
    return Quillory::Min(Quillory::Max(point, Min()), Max());
}

}  // namespace Quillory
