#pragma once

#include <optional>

#include "engine/math/Vector.h"

namespace Quillory {

/// A ray with a normalised direction. If the ray was created with a zero vector, the direction is zero.
struct Ray {
    Ray() = default;
    Ray(const Vector3& from, const Vector3& along) : origin(from), direction(along.Normalized()) {}

    Vector3 origin;
    Vector3 direction = Vector3::Forward();

    Vector3 GetPoint(float distance) const { return origin + direction * distance; }
};

/// A plane: all points whose `SignedDistance` is 0. The normal is a unit vector that points to the front.
struct Plane {
    Vector3 normal = Vector3::Up();
    float distance = 0;

    static Plane Through(const Vector3& point, const Vector3& normal) {
        const Vector3 unit = normal.Normalized();
        return {unit, -Dot(unit, point)};
    }

    float SignedDistance(const Vector3& point) const { return Dot(normal, point) + distance; }
    /// Returns the distance at which the ray hits the plane, from either side. Empty if the ray is parallel to the
    /// plane or points away from it.
    std::optional<float> Raycast(const Ray& ray) const {
        const float along = -SignedDistance(ray.origin) / Dot(normal, ray.direction);
        return along >= 0 && std::isfinite(along) ? std::optional(along) : std::nullopt;
    }
};

}  // namespace Quillory
