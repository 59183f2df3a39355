#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

/// Cubic curves through control points, for positions between two snapshots. The part of the way is not clamped.
class LerpFunctions {
public:
    /// The curve from p1 to p2; it leaves p1 along p1 - p0 and arrives along p2 - p1.
    static Vector3 Hermite2(float t, const Vector3& p0, const Vector3& p1, const Vector3& p2);
    /// The curve from B to C, with A before and D after them.
    static Vector3 Hermite3(float t, const Vector3& A, const Vector3& B, const Vector3& C, const Vector3& D);
};

}  // namespace Quillory
