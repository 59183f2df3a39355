#include "core/util/LerpFunctions.h"

namespace Quillory {

Vector3 LerpFunctions::Hermite2(float t, const Vector3& p0, const Vector3& p1, const Vector3& p2) {
    const float t2 = t * t, t3 = t2 * t;
    const float h00 = 2 * t3 - 3 * t2 + 1, h10 = t3 - 2 * t2 + t, h01 = 3 * t2 - 2 * t3, h11 = t3 - t2;
    return h00 * p1 + h10 * (p1 - p0) + h01 * p2 + h11 * (p2 - p1);
}

Vector3 LerpFunctions::Hermite3(float t, const Vector3& A, const Vector3& B, const Vector3& C, const Vector3& D) {
    const float t2 = t * t, t3 = t2 * t;
    return B + (-0.5f * A + 0.5f * C) * t + (A - 2.5f * B + 2 * C - 0.5f * D) * t2 +
           (-0.5f * A + 1.5f * B - 1.5f * C + 0.5f * D) * t3;
}

}  // namespace Quillory
