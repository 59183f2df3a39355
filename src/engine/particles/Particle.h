#pragma once

#include <optional>

#include "engine/base/Ref.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Collider;

/// A live particle, in the simulation space of its system. Angles are in degrees.
struct Particle {
    Vector3 position;
    /// Seconds since birth. The particle dies when this reaches `lifetime`.
    float age = 0;
    /// Velocity without the system's `velocityOverLifetime`.
    Vector3 velocity;
    float lifetime = 0;
    /// Euler angles. Flat particles only use z.
    Vector3 rotation;
    Vector3 angularVelocity;
    /// For particles drawn as meshes: the axis about which the particle turns by `rotation.z`. Zero to use Euler
    /// angles.
    Vector3 axisOfRotation;
    Vector3 startSize;
    Color startColor;
    /// Not used by the system itself. Listeners can use it to tell particles apart.
    uint32_t randomSeed = 0;
    /// For settings that are a range: which value this particle has, from 0 (lower limit) to 1 (upper limit).
    float blend = 0;
    /// Whether the particle touched a trigger collider in the last step.
    bool inside = false;
};

/// Overrides for the start values of emitted particles. Values that aren't set come from the system's own settings.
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
    /// Whether to add the random offset of the system's shape to `position`.
    bool applyShapeToPosition = false;
};

/// A particle ready to be drawn: in world space, with its current size and colour.
struct DrawnParticle {
    Vector3 position;
    Vector3 velocity;
    /// Full size along each axis, in metres.
    Vector3 size;
    /// Euler angles. Flat particles only use z.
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
