#pragma once

#include "engine/scene/Transform.h"

namespace Quillory {

/// Converts between world space and a transform's local space. If the transform is null, nothing is converted.
struct ParticleSpace {
    const Transform* transform = nullptr;

    Vector3 PointToWorld(const Vector3& point) const { return transform ? transform->TransformPoint(point) : point; }
    Vector3 PointFromWorld(const Vector3& point) const {
        return transform ? transform->InverseTransformPoint(point) : point;
    }
    Vector3 VectorToWorld(const Vector3& v) const { return transform ? transform->TransformVector(v) : v; }
    Vector3 VectorFromWorld(const Vector3& v) const { return transform ? transform->InverseTransformVector(v) : v; }
};

}  // namespace Quillory
