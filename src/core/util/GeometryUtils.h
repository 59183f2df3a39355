#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

/// Geometry of lines in 3D space. Not used by the game.
class GeometryUtils {
public:
    /// Finds the closest points of approach (CPA) of the lines through two segments, possibly beyond the segments'
    /// ends. Returns false if the lines are exactly parallel or a segment has no length; `c0` is then `p0`.
    static bool SegmentSegmentCPA(Vector3& c0, Vector3& c1, const Vector3& p0, const Vector3& p1, const Vector3& q0,
                                  const Vector3& q1);
};

}  // namespace Quillory
