#pragma once

#include "engine/scene/Transform.h"

namespace Quillory {

/// The way between the world and a transform's local coordinates; without a transform both are the same.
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
