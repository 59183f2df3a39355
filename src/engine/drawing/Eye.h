#pragma once

#include "engine/math/Quaternion.h"

namespace Quillory {

/// Where a picture is seen from, for what turns its face to the camera.
struct Eye {
    Vector3 position;
    Quaternion rotation;
    bool orthographic = false;

    Vector3 Forward() const { return rotation * Vector3::Forward(); }
    /// Not of length 1.
    Vector3 WayTo(const Vector3& point) const { return orthographic ? Forward() : point - position; }
    /// Grows with the distance; for sorting.
    float Depth(const Vector3& point) const {
        const float depth = orthographic ? Dot(point - position, Forward()) : (point - position).Length();
        return std::isnan(depth) ? 0 : depth;
    }
};

}  // namespace Quillory
