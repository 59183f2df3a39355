#pragma once

#include <span>

#include "engine/math/Vector.h"

/// Cubic Bézier curves. `t` is clamped to the range from 0 to 1. NaN is treated as 1.
namespace Quillory::SplineJobHelpers {

float Bezier1(float t, float p0, float p1, float p2, float p3);
float BezierTangent1(float t, float p0, float p1, float p2, float p3);
Vector3 Bezier3(float t, const Vector3& p0, const Vector3& p1, const Vector3& p2, const Vector3& p3);
Vector3 BezierTangent3(float t, const Vector3& p0, const Vector3& p1, const Vector3& p2, const Vector3& p3);

/// Calculates the two control points for each segment of a smooth curve through the knots. The curvature at its ends is
/// 0. Both output lists need one element per segment, but at least one.
void ComputeSmoothControlPoints(std::span<const Vector3> knots, std::span<Vector3> control1,
                                std::span<Vector3> control2);

}  // namespace Quillory::SplineJobHelpers
