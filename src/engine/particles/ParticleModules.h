#pragma once

#include "engine/content/EnumNames.h"
#include "engine/math/MinMax.h"

namespace Quillory {

class Collider;

enum class SimulationSpace { Local, World, Custom };
ENUM_NAMES(SimulationSpace, "local", "world", "custom")

/// What every particle system has. Start values given as curves are read at the part of the duration that is over.
struct ParticleMain {
    /// Seconds of one run of the emission.
    float duration = 1;
    bool loop = false;
    float startDelay = 0;
    bool playOnAwake = true;
    MinMaxCurve startLifetime = 1.0f;
    MinMaxCurve startSpeed = 1.0f;
    MinMaxCurve startSize = 1.0f;
    /// Degrees, and degrees a second.
    MinMaxCurve startRotation = 0.0f;
    MinMaxCurve startSpin = 0.0f;
    MinMaxGradient startColor = Color{1, 1, 1, 1};
    /// A multiple of the world's gravity.
    float gravity = 0;
    /// The part of its speed that a particle loses in a second, as a rate.
    float drag = 0;
    int32_t maxParticles = 1000;
    SimulationSpace space = SimulationSpace::Local;
    Ref<Transform> customSpace;
    float simulationSpeed = 1;
    /// With it each play draws another seed; without, each play is the same.
    bool autoSeed = true;
    uint32_t seed = 0;

    FIELDS(ParticleMain, duration, loop, startDelay, playOnAwake, startLifetime, startSpeed, startSize, startRotation,
           startSpin, startColor, gravity, drag, maxParticles, space, customSpace, simulationSpeed, autoSeed, seed)
};

struct ParticleBurst {
    /// Seconds into the duration.
    float time = 0;
    int32_t count = 10;
    /// 0 repeats it to the end of the duration.
    int32_t cycles = 1;
    float interval = 0.1f;

    FIELDS(ParticleBurst, time, count, cycles, interval)
};

struct ParticleEmission {
    bool enabled = true;
    /// Particles a second.
    MinMaxCurve rate = 0.0f;
    std::vector<ParticleBurst> bursts;

    FIELDS(ParticleEmission, enabled, rate, bursts)
};

enum class ParticleShapeKind { Point, Sphere, Hemisphere, Cone, Box, Circle };
ENUM_NAMES(ParticleShapeKind, "point", "sphere", "hemisphere", "cone", "box", "circle")

/// Where particles start and which way they fly: from a point or a box along z, from the round shapes outwards. Cone
/// and hemisphere open along z, the circle lies square to it.
struct ParticleShape {
    bool enabled = true;
    ParticleShapeKind kind = ParticleShapeKind::Point;
    float radius = 0;
    /// The part of the radius, from outside, in which they start: 0 is the rim alone.
    float thickness = 1;
    /// Of the cone's side against its axis.
    float angle = 25;
    Vector3 position;
    Vector3 rotation;
    /// The box's size.
    Vector3 scale = Vector3::One();

    FIELDS(ParticleShape, enabled, kind, radius, thickness, angle, position, rotation, scale)
};

/// Added to a particle's own velocity, in the space of the system.
struct VelocityOverLifetime {
    bool enabled = true;
    MinMaxCurve x = 0.0f, y = 0.0f, z = 0.0f;

    FIELDS(VelocityOverLifetime, enabled, x, y, z)
};

/// Multiplies the start colour.
struct ColorOverLifetime {
    bool enabled = true;
    MinMaxGradient color = Color{1, 1, 1, 1};

    FIELDS(ColorOverLifetime, enabled, color)
};

/// Multiplies the start size.
struct SizeOverLifetime {
    bool enabled = true;
    MinMaxCurve size = 1.0f;

    FIELDS(SizeOverLifetime, enabled, size)
};

/// Particles, taken as points, bounce off solid colliders.
struct ParticleCollision {
    bool enabled = false;
    /// Names of layers; none stands for all.
    std::vector<std::string> layers;
    /// What a hit leaves of the speed into the surface, what it takes of the whole speed, and of the lifetime.
    float bounce = 0.3f;
    float dampen = 0;
    float lifetimeLoss = 0;

    FIELDS(ParticleCollision, enabled, layers, bounce, dampen, lifetimeLoss)
};

/// Colliders whose being entered by a particle is told.
struct ParticleTrigger {
    bool enabled = false;
    /// A particle that enters ends.
    bool kill = false;
    /// A particle is a ball of its start size times this.
    float radiusScale = 1;
    std::vector<Ref<SceneObject>> objects;
    /// Filled from `objects` when the system is created.
    std::vector<Ref<Collider>> colliders;

    /// The list grows as needed.
    void SetCollider(size_t slot, Collider* collider);

    FIELDS(ParticleTrigger, enabled, kill, radiusScale, objects)
};

}  // namespace Quillory
