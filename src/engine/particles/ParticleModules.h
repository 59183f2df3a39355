#pragma once

#include "engine/content/EnumNames.h"
#include "engine/math/MinMax.h"

namespace Quillory {

class Collider;

enum class SimulationSpace { Local, World, Custom };
ENUM_NAMES(SimulationSpace, "local", "world", "custom")

/// Basic settings of a particle system. A start value can be a curve over the emission cycle: 0 applies to particles
/// emitted at the start of the cycle, 1 to those at its end.
struct ParticleMain {
    /// Length of one emission cycle, in seconds.
    float duration = 1;
    bool loop = false;
    float startDelay = 0;
    bool playOnAwake = true;
    MinMaxCurve startLifetime = 1.0f;
    MinMaxCurve startSpeed = 1.0f;
    MinMaxCurve startSize = 1.0f;
    /// In degrees.
    MinMaxCurve startRotation = 0.0f;
    /// In degrees per second.
    MinMaxCurve startSpin = 0.0f;
    MinMaxGradient startColor = Color{1, 1, 1, 1};
    /// Factor for the world's gravity.
    float gravity = 0;
    /// Slows particles down: their speed decays exponentially, at this rate per second.
    float drag = 0;
    int32_t maxParticles = 1000;
    SimulationSpace space = SimulationSpace::Local;
    Ref<Transform> customSpace;
    float simulationSpeed = 1;
    /// Whether each playback uses a new random seed. If false, all playbacks look the same.
    bool autoSeed = true;
    uint32_t seed = 0;

    FIELDS(ParticleMain, duration, loop, startDelay, playOnAwake, startLifetime, startSpeed, startSize, startRotation,
           startSpin, startColor, gravity, drag, maxParticles, space, customSpace, simulationSpeed, autoSeed, seed)
};

struct ParticleBurst {
    /// When the burst is first emitted, in seconds since the start of the emission cycle.
    float time = 0;
    int32_t count = 10;
    /// How many times the burst is emitted, or 0 to repeat the burst until the end of the emission cycle.
    int32_t cycles = 1;
    float interval = 0.1f;

    FIELDS(ParticleBurst, time, count, cycles, interval)
};

struct ParticleEmission {
    bool enabled = true;
    /// Particles per second.
    MinMaxCurve rate = 0.0f;
    std::vector<ParticleBurst> bursts;

    FIELDS(ParticleEmission, enabled, rate, bursts)
};

enum class ParticleShapeKind { Point, Sphere, Hemisphere, Cone, Box, Circle };
ENUM_NAMES(ParticleShapeKind, "point", "sphere", "hemisphere", "cone", "box", "circle")

/// Where particles start, and in which direction they move. Points and boxes emit particles along the z axis; round
/// shapes emit them outwards. Cones and hemispheres open along the z axis, and circles are perpendicular to it.
struct ParticleShape {
    bool enabled = true;
    ParticleShapeKind kind = ParticleShapeKind::Point;
    float radius = 0;
    /// Thickness of the layer in which particles start, as a fraction of the radius. The layer is measured inwards from
    /// the surface; 0 means only on the surface.
    float thickness = 1;
    /// Angle between the side of a cone and its axis, in degrees.
    float angle = 25;
    Vector3 position;
    Vector3 rotation;
    /// Scales the start positions. For a box, this is its size.
    Vector3 scale = Vector3::One();

    FIELDS(ParticleShape, enabled, kind, radius, thickness, angle, position, rotation, scale)
};

/// Additional velocity of each particle, in the system's simulation space.
struct VelocityOverLifetime {
    bool enabled = true;
    MinMaxCurve x = 0.0f, y = 0.0f, z = 0.0f;

    FIELDS(VelocityOverLifetime, enabled, x, y, z)
};

/// Changes the colour of each particle during its lifetime. `color` is multiplied by the particle's start colour.
struct ColorOverLifetime {
    bool enabled = true;
    MinMaxGradient color = Color{1, 1, 1, 1};

    FIELDS(ColorOverLifetime, enabled, color)
};

/// Changes the size of each particle during its lifetime. `size` is multiplied by the particle's start size.
struct SizeOverLifetime {
    bool enabled = true;
    MinMaxCurve size = 1.0f;

    FIELDS(SizeOverLifetime, enabled, size)
};

/// Makes particles bounce off solid colliders. Each particle is treated as a point.
struct ParticleCollision {
    bool enabled = false;
    /// Names of the layers that particles collide with. If empty, they collide with all layers.
    std::vector<std::string> layers;
    /// Bounciness: with 0, particles don't bounce off a surface; with 1, they bounce off as fast as they hit it.
    float bounce = 0.3f;
    /// Fraction of the total speed lost in each collision.
    float dampen = 0;
    /// Fraction of the lifetime lost in each collision.
    float lifetimeLoss = 0;

    FIELDS(ParticleCollision, enabled, layers, bounce, dampen, lifetimeLoss)
};

/// Reports particles that enter one of the given colliders.
struct ParticleTrigger {
    bool enabled = false;
    /// Whether a particle dies when it enters a collider.
    bool kill = false;
    /// Particles are treated as spheres. Their diameter is the start size multiplied by this factor.
    float radiusScale = 1;
    std::vector<Ref<SceneObject>> objects;
    /// Filled with the colliders of `objects` when the system is created.
    std::vector<Ref<Collider>> colliders;

    /// Sets the collider at index `slot`. Extends `colliders` if necessary.
    void SetCollider(size_t slot, Collider* collider);

    FIELDS(ParticleTrigger, enabled, kill, radiusScale, objects)
};

}  // namespace Quillory
