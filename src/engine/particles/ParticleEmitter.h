#pragma once

#include "engine/particles/ParticleSpace.h"
#include "engine/particles/ParticleSystem.h"

namespace Quillory {

/// Emits particles for a system. Create a new emitter for each call of `Advance` or `Emit`.
class ParticleEmitter {
public:
    explicit ParticleEmitter(ParticleSystem& system);

    /// Advances the system's clock by `step` seconds and emits the particles that are due.
    void Advance(float step);
    void Emit(double count, const EmitParams& params);

private:
    /// Start position and direction of a particle, in the local space of the particle system's object.
    struct Start {
        Vector3 position;
        Vector3 direction = Vector3::Forward();
    };

    /// `from` and `to` are seconds since the start of the emission cycle. `left` is the time between `to` and the end
    /// of the step.
    void EmitByRate(double from, double to, double left, float step);
    void EmitBursts(double from, double to);
    /// Returns how many of the wanted particles can be added without exceeding the maximum number.
    int32_t CountThatFits(double wanted) const;
    /// Picks a random point in the system's shape, and the direction in which a particle leaves it.
    Start PickStart();
    Start PickInSphere();
    Start PickInCone();
    /// Returns the fraction of the shape's radius within which no particles start.
    float InnerFraction() const;
    /// Converts a vector from the system's own space to that of the particles.
    Vector3 VectorToParticles(const Vector3& vector) const;
    /// Returns the position of a new particle. `inShape` is its position in the system's shape.
    Vector3 PositionOf(const EmitParams& params, const Vector3& inShape) const;
    /// Adds a particle. Returns null if its lifetime would be 0, or if its position or velocity isn't finite.
    Particle* Add(const EmitParams& params);

    ParticleSystem& mSystem;
    RandomSequence& mRandom;
    const ParticleSpace mOwn, mSpace;
    const Quaternion mShapeRotation;
    const double mDuration;
};

}  // namespace Quillory
