#pragma once

#include "engine/math/Bounds.h"
#include "engine/math/Matrix4x4.h"

namespace Quillory {

/// A camera's view frustum.
struct Frustum {
    /// `worldToClip` is the projection matrix times the view matrix.
    explicit Frustum(const Matrix4x4& worldToClip) {
        for (int i = 0; i < 6; ++i) {
            const Vector4 side = worldToClip.Row(3) + worldToClip.Row(i / 2) * (i % 2 ? -1.0f : 1.0f);
            const float length = side.Xyz().Length();
            planes[i] = length > 0 ? Plane{side.Xyz() / length, side.w / length} : Plane{{}, 0};
        }
    }

    /// Left, right, bottom, top, near, far. Their normals point inwards.
    Plane planes[6];

    /// Returns false only if the box is completely behind one of the planes.
    bool Intersects(const Bounds& box) const {
        for (const Plane& plane : planes) {
            if (plane.SignedDistance(box.center) < -Dot(Abs(plane.normal), box.extents)) return false;
        }
        return true;
    }
};

}  // namespace Quillory
