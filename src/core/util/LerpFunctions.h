#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

/// Cubic curves through control points, for interpolating between position snapshots. `t` is not clamped.
class LerpFunctions {
public:
    /// Returns the point at `t` on the curve from p1 to p2. Its tangents are p1 - p0 at the start and p2 - p1 at the
    /// end.
    static Vector3 Hermite2(float t, const Vector3& p0, const Vector3& p1, const Vector3& p2);
    /// Returns the point at `t` on the Catmull-Rom curve from B to C. A is the control point before B, D the one after
    /// C.
    static Vector3 Hermite3(float t, const Vector3& A, const Vector3& B, const Vector3& C, const Vector3& D);
};

}  // namespace Quillory
