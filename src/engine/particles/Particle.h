#pragma once

#include <optional>

#include "engine/base/Ref.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Collider;

/// A live particle, in the system's simulation space. Angles are in degrees.
struct Particle {
    Vector3 position;
    /// Seconds since the particle was emitted. The particle dies when `age` reaches `lifetime`.
    float age = 0;
    /// Velocity of the particle itself, without the system's `velocityOverLifetime`.
    Vector3 velocity;
    float lifetime = 0;
    /// Euler angles. Only z is used unless the particles are drawn as meshes.
    Vector3 rotation;
    Vector3 angularVelocity;
    /// Only for particles drawn as meshes: the axis around which `rotation.z` rotates the particle. If zero, `rotation`
    /// is used as Euler angles.
    Vector3 axisOfRotation;
    Vector3 startSize;
    Color startColor;
    /// Not used by the system itself. Listeners can use this number to tell particles apart.
    uint32_t randomSeed = 0;
    /// If a setting is a range, determines this particle's value: 0 is the lower limit, 1 the upper limit.
    float blend = 0;
    /// Whether the particle touched a trigger collider in the last step.
    bool inside = false;
};

/// Overrides the start values of emitted particles. Values that aren't set come from the system's own settings.
struct EmitParams {
    std::optional<Vector3> position;
    std::optional<Vector3> velocity;
    std::optional<float> startLifetime;
    std::optional<Vector3> startSize;
    std::optional<Vector3> rotation;
    std::optional<Vector3> angularVelocity;
    std::optional<Vector3> axisOfRotation;
    std::optional<Color> startColor;
    std::optional<uint32_t> randomSeed;
    /// Whether the particle starts at a random point in the system's shape, as if the system were at `position`. If
    /// false, the particle starts exactly at `position`.
    bool applyShapeToPosition = false;
};

/// A particle as it is drawn: in world space, with its current size and colour.
struct DrawnParticle {
    Vector3 position;
    Vector3 velocity;
    /// Size along each axis, in metres.
    Vector3 size;
    /// Euler angles, in the system's simulation space. Only z is used unless the particles are drawn as meshes.
    Vector3 rotation;
    Color color;
};

/// All vectors are in world space.
struct ParticleCollisionEvent {
    Vector3 intersection;
    Vector3 normal;
    Vector3 velocity;
    Ref<Collider> collider;
};

}  // namespace Quillory
