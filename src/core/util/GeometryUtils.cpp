#include "core/util/GeometryUtils.h"

namespace Quillory {

bool GeometryUtils::SegmentSegmentCPA(Vector3& c0, Vector3& c1, const Vector3& p0, const Vector3& p1, const Vector3& q0,
                                      const Vector3& q1) {
    const Vector3 u = p1 - p0, v = q1 - q0, w = p0 - q0;
    const float a = Dot(u, u), b = Dot(u, v), c = Dot(v, v), d = Dot(u, w), e = Dot(v, w);
    const float determinant = a * c - b * b;
    // The result is `p0 + s * u` on the first line, and `q0 + t * v` on the second.
    float s = 0, t = 0;
    if (determinant != 0) {
        s = (b * e - c * d) / determinant;
        t = (a * e - b * d) / determinant;
    } else if (b != 0) {
        // The lines are parallel, so any pair of opposite points will do. Find the one opposite `p0`.
        t = d / b;
    }
    c0 = p0 + s * u;
    c1 = q0 + t * v;
    return determinant != 0;
}

}  // namespace Quillory
