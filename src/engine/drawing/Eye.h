#pragma once

#include "engine/math/Quaternion.h"

namespace Quillory {

/// The viewpoint from which an image is drawn. Used for sorting, and for shapes that always face the camera.
struct Eye {
    Vector3 position;
    Quaternion rotation;
    bool orthographic = false;

    Vector3 Forward() const { return rotation * Vector3::Forward(); }
    /// Returns the direction from the eye to a point. Not normalised.
    Vector3 DirectionTo(const Vector3& point) const { return orthographic ? Forward() : point - position; }
    /// Returns a sort key, which grows with the distance from the eye.
    float Depth(const Vector3& point) const {
        const float depth = orthographic ? Dot(point - position, Forward()) : (point - position).Length();
        return std::isnan(depth) ? 0 : depth;
    }
};

}  // namespace Quillory
