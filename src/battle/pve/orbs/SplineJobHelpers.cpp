#include "battle/pve/orbs/SplineJobHelpers.h"

#include <algorithm>
#include <vector>

namespace Quillory::SplineJobHelpers {
namespace {

float PartOfCurve(float t) {
    return t < 1 ? std::max(t, 0.0f) : 1;
}

template <class T>
T PointOf(float part, const T& p0, const T& p1, const T& p2, const T& p3) {
    const float t = PartOfCurve(part), s = 1 - t;
    return p0 * (s * s * s) + p1 * (3 * s * s * t) + p2 * (3 * s * t * t) + p3 * (t * t * t);
}

template <class T>
T TangentOf(float part, const T& p0, const T& p1, const T& p2, const T& p3) {
    const float t = PartOfCurve(part);
    return (p1 - p0) * 3 + (p0 * 6 - p1 * 12 + p2 * 6) * t + (p1 * 9 - p0 * 3 - p2 * 9 + p3 * 3) * (t * t);
}

}  // namespace

float Bezier1(float t, float p0, float p1, float p2, float p3) {
    return PointOf(t, p0, p1, p2, p3);
}

float BezierTangent1(float t, float p0, float p1, float p2, float p3) {
    return TangentOf(t, p0, p1, p2, p3);
}

Vector3 Bezier3(float t, const Vector3& p0, const Vector3& p1, const Vector3& p2, const Vector3& p3) {
    return PointOf(t, p0, p1, p2, p3);
}

Vector3 BezierTangent3(float t, const Vector3& p0, const Vector3& p1, const Vector3& p2, const Vector3& p3) {
    return TangentOf(t, p0, p1, p2, p3);
}

void ComputeSmoothControlPoints(std::span<const Vector3> knots, std::span<Vector3> control1,
                                std::span<Vector3> control2) {
    if (knots.empty()) return;
    if (knots.size() <= 2) {
        control1[0] = LerpUnclamped(knots.front(), knots.back(), 0.33333f);
        control2[0] = LerpUnclamped(knots.front(), knots.back(), 0.66666f);
        return;
    }
    // The curve is smooth if the first control points c of its segments solve these equations, where k are the knots:
    //     2 c[0] + c[1] = k[0] + 2 k[1]
    //     c[i - 1] + 4 c[i] + c[i + 1] = 4 k[i] + 2 k[i + 1]
    //     2 c[last - 1] + 7 c[last] = 8 k[last] + k[last + 1]
    // Going down, remove the first term of each equation with the help of the previous one. `diagonal` contains the
    // factors of c[i], and `control1` the right-hand sides.
    const size_t last = knots.size() - 2;
    std::vector<float> diagonal(last + 1, 2);
    control1[0] = knots[0] + knots[1] * 2;
    for (size_t i = 1; i < last; ++i) {
        const float m = 1 / diagonal[i - 1];
        diagonal[i] = 4 - m;
        control1[i] = knots[i] * 4 + knots[i + 1] * 2 - control1[i - 1] * m;
    }
    const float m = 2 / diagonal[last - 1];
    diagonal[last] = 7 - m;
    control1[last] = knots[last] * 8 + knots[last + 1] - control1[last - 1] * m;

    // Going up, solve the equations. The second control points result from the first ones.
    control1[last] = control1[last] / diagonal[last];
    control2[last] = (knots.back() + control1[last]) / 2;
    for (size_t i = last; i-- > 0;) {
        control1[i] = (control1[i] - control1[i + 1]) / diagonal[i];
        control2[i] = knots[i + 1] * 2 - control1[i + 1];
    }
}

}  // namespace Quillory::SplineJobHelpers
