#pragma once

#include <span>

#include "engine/math/Vector.h"

/// Cubic curves. Their `t` is clamped to 0..1, and counts as 1 when it is no number.
namespace Quillory::SplineJobHelpers {

float Bezier1(float t, float p0, float p1, float p2, float p3);
float BezierTangent1(float t, float p0, float p1, float p2, float p3);
Vector3 Bezier3(float t, const Vector3& p0, const Vector3& p1, const Vector3& p2, const Vector3& p3);
Vector3 BezierTangent3(float t, const Vector3& p0, const Vector3& p1, const Vector3& p2, const Vector3& p3);

/// The two control points of each piece of a chain through the knots that has no kink and ends straight. Both lists
/// need room for all pieces, and at least for one.
void ComputeSmoothControlPoints(std::span<const Vector3> knots, std::span<Vector3> control1,
                                std::span<Vector3> control2);

}  // namespace Quillory::SplineJobHelpers
