#pragma once

#include <span>

#include "engine/math/Bounds.h"
#include "engine/math/Random.h"
#include "engine/particles/Particle.h"
#include "engine/particles/ParticleModules.h"

namespace Quillory {

/// For components on the same object as a particle system. Called during its update, if the component is enabled.
class ParticleListener {
public:
    /// Called after the particles have moved. The span becomes invalid when the system emits or clears particles.
    virtual void OnParticleUpdateJob(std::span<Particle>) {}
    /// Called once per frame for each object that was hit. `GetCollisionEvents` returns the hits.
    virtual void OnParticleCollision(SceneObject&) {}
    /// Called when particles have entered a trigger collider. `Entered` returns them.
    virtual void OnParticleTrigger() {}

protected:
    ~ParticleListener() = default;
};

/// Emits and moves particles; a renderer is optional. Disabling the system stops it and removes all particles.
class ParticleSystem final : public Component {
public:
    /// Upper limit, even if `maxParticles` is higher.
    static constexpr int32_t kMaxParticles = 100'000;

    /// How far the particles reach, in world space.
    struct Extent {
        /// Encloses the centres of all particles.
        Bounds places;
        /// Size of the largest particle.
        float size = 0;
        /// Speed of the fastest particle.
        float speed = 0;
    };

    ParticleMain main;
    ParticleEmission emission;
    ParticleShape shape;
    VelocityOverLifetime velocityOverLifetime;
    ColorOverLifetime colorOverLifetime;
    SizeOverLifetime sizeOverLifetime;
    ParticleCollision collision;
    ParticleTrigger trigger;

    /// Resumes after a pause. Otherwise restarts the emission, unless it is running. Here and below, `withChildren`
    /// includes all systems on active objects below this one.
    void Play(bool withChildren = true);
    void Pause(bool withChildren = true);
    /// Stops the emission. Existing particles remain until the end of their lifetime.
    void Stop(bool withChildren = true);
    void Clear(bool withChildren = true);

    /// Returns whether the system emits or has particles, and isn't paused.
    bool IsPlaying() const { return !mPaused && !IsStopped(); }
    bool IsEmitting() const { return mEmitting && !mPaused; }
    /// Returns whether the emission has ended and no particles are left.
    bool IsStopped() const { return !mEmitting && mParticles.empty(); }

    /// Emits particles immediately, even if the system is stopped, up to the maximum number.
    void Emit(int32_t count, const EmitParams& params = {});
    /// Advances this system by the given time, without its children.
    void Simulate(float seconds);

    /// Returns the particles, oldest first. They may be modified. The span is valid until the system emits, clears or
    /// advances.
    std::span<Particle> Particles() { return mParticles; }
    std::span<const Particle> Particles() const { return mParticles; }
    size_t ParticleCount() const { return mParticles.size(); }
    /// Returns the transform in whose local space the particles are. Null for world space.
    const Transform* Space() const;
    /// Appends all particles in world space, with their current size and colour.
    void AppendDrawn(std::vector<DrawnParticle>& drawn) const;
    /// A quick estimate, usually a bit too large.
    Extent GetExtent() const;

    /// Replaces the contents of `events` with the last step's hits on this object.
    void GetCollisionEvents(const SceneObject& other, std::vector<ParticleCollisionEvent>& events) const;
    /// Returns the particles that entered a trigger collider in the last step.
    std::span<const Particle> Entered() const { return mEntered; }

    FIELDS(ParticleSystem, main, emission, shape, velocityOverLifetime, colorOverLifetime, sizeOverLifetime, collision,
           trigger)

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class ParticleEmitter;

    void Step();
    void Move(float step);
    void Collide(float step);
    void Trigger(float step);
    void Notify();
    void Reseed();
    /// Returns the velocity including `velocityOverLifetime`.
    Vector3 VelocityOf(const Particle& particle) const;
    template <class Call>
    void ForFamily(bool withChildren, Call&& call);
    template <class Call>
    void ForListeners(Call&& call);

    std::vector<Particle> mParticles;
    std::vector<ParticleCollisionEvent> mCollisions;
    std::vector<Particle> mEntered;
    /// Seconds since the start of the emission cycle; negative during the start delay.
    double mTime = 0;
    /// Fraction of a particle that is due, carried over to the next step.
    double mEmissionRemainder = 0;
    /// The object's position at the last step. Not set before the first step of a playback.
    std::optional<Vector3> mLastPlace;
    RandomSequence mRandom;
    uint32_t mPlays = 0;
    bool mEmitting = false;
    bool mPaused = false;
};

}  // namespace Quillory
