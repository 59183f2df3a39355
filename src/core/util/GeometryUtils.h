#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

/// Geometry of lines in space. Nothing in the game uses it.
class GeometryUtils {
public:
    /// Where the lines through two segments come nearest to each other, also beyond the segments' ends. False for
    /// parallel lines and for a segment without length; then c0 is p0.
    static bool SegmentSegmentCPA(Vector3& c0, Vector3& c1, const Vector3& p0, const Vector3& p1, const Vector3& q0,
                                  const Vector3& q1);
};

}  // namespace Quillory
