#pragma once

#include <optional>

#include "engine/base/Ref.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Collider;

/// A live particle, in the space of its system. Angles are degrees.
struct Particle {
    Vector3 position;
    /// Seconds since its birth; it ends when this reaches `lifetime`.
    float age = 0;
    /// Without the velocity over lifetime.
    Vector3 velocity;
    float lifetime = 0;
    /// A flat particle turns by z alone.
    Vector3 rotation;
    Vector3 angularVelocity;
    /// Zero, or the axis about which a mesh turns by `rotation.z`.
    Vector3 axisOfRotation;
    Vector3 startSize;
    Color startColor;
    /// Free for whoever emits it.
    uint32_t randomSeed = 0;
    /// Where it lies between the two values of a range, 0 to 1, for its whole life.
    float blend = 0;
    /// It touched a trigger collider in the last step.
    bool inside = false;
};

/// Start values that stand in for the system's own.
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
    /// The shape spreads the particles around `position`.
    bool applyShapeToPosition = false;
};

/// A particle as it is seen: in the world, with the size and the colour of its age.
struct DrawnParticle {
    Vector3 position;
    Vector3 velocity;
    /// Whole widths, in metres.
    Vector3 size;
    /// Euler angles; a flat particle turns by z alone.
    Vector3 rotation;
    Color color;
};

/// In the world.
struct ParticleCollisionEvent {
    Vector3 intersection;
    Vector3 normal;
    Vector3 velocity;
    Ref<Collider> collider;
};

}  // namespace Quillory
