#pragma once

#include <span>

#include "engine/math/Bounds.h"
#include "engine/math/Random.h"
#include "engine/particles/Particle.h"
#include "engine/particles/ParticleModules.h"

namespace Quillory {

/// Callbacks for components on the same object as a particle system. The system calls them during its update, if the
/// component is enabled.
class ParticleListener {
public:
    /// Called after the particles have moved. The span is only valid until the system emits or clears particles.
    virtual void OnParticleUpdateJob(std::span<Particle>) {}
    /// Called once per frame for each object that particles have hit. `GetCollisionEvents` returns the individual hits.
    virtual void OnParticleCollision(SceneObject&) {}
    /// Called when particles have entered a trigger collider. `Entered` returns these particles.
    virtual void OnParticleTrigger() {}

protected:
    ~ParticleListener() = default;
};

/// Emits and moves particles. To draw them, add a `ParticleSystemRenderer`. Disabling the system stops the emission and
/// removes all particles.
class ParticleSystem final : public Component {
public:
    /// Upper limit, even if `maxParticles` is higher.
    static constexpr int32_t kMaxParticles = 100'000;

    /// Bounds, size and speed of the particles, in world space.
    struct Extent {
        /// Bounding box of the particles' centres.
        Bounds positions;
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

    /// Resumes a paused system. Otherwise, restarts the emission unless it is already running. If `withChildren` is
    /// true, this and the functions below also apply to all systems on active descendants.
    void Play(bool withChildren = true);
    void Pause(bool withChildren = true);
    /// Stops the emission. Existing particles live on until the end of their lifetime.
    void Stop(bool withChildren = true);
    void Clear(bool withChildren = true);

    /// Returns whether the system isn't paused, and either emits particles or still has some.
    bool IsPlaying() const { return !mPaused && !IsStopped(); }
    bool IsEmitting() const { return mEmitting && !mPaused; }
    /// Returns whether the emission has ended and no particles are left.
    bool IsStopped() const { return !mEmitting && mParticles.empty(); }

    /// Emits particles immediately, up to the maximum number. Also works if the system is stopped.
    void Emit(int32_t count, const EmitParams& params = {});
    /// Advances this system by the given time, but not its children.
    void Simulate(float seconds);

    /// Returns the particles, the oldest first. They may be modified. The span is valid until the system emits, clears
    /// or moves particles.
    std::span<Particle> Particles() { return mParticles; }
    std::span<const Particle> Particles() const { return mParticles; }
    size_t ParticleCount() const { return mParticles.size(); }
    /// Returns the transform in whose local space the particles are simulated. Null for world space.
    const Transform* Space() const;
    /// Appends all particles to `drawn`, in world space and with their current size and colour.
    void AppendDrawn(std::vector<DrawnParticle>& drawn) const;
    /// Returns a quick estimate, which is usually a little too large.
    Extent GetExtent() const;

    /// Replaces the contents of `events` with the hits on `other` in the last step.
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

    /// Called once per frame.
    void Step();
    // The following functions are the parts of a step. `step` is its length in seconds.
    /// Ages and moves the particles, and removes those whose lifetime is over.
    void Move(float step);
    /// Lets the particles bounce off colliders.
    void Collide(float step);
    /// Finds the particles that have entered a trigger collider.
    void Trigger(float step);
    /// Calls the listeners.
    void Notify();

    void Reseed();
    /// Returns the particle's total velocity, including `velocityOverLifetime`.
    Vector3 VelocityOf(const Particle& particle) const;
    /// Calls `call(system)` for this system and, if `withChildren` is true, for the systems on all active descendants.
    template <class Call>
    void ForEachSystem(bool withChildren, Call&& call);
    template <class Call>
    void ForEachListener(Call&& call);

    std::vector<Particle> mParticles;
    std::vector<ParticleCollisionEvent> mCollisions;
    std::vector<Particle> mEntered;
    /// Seconds since the start of the emission cycle. Negative during the start delay.
    double mTime = 0;
    /// Fraction of a particle that is due, but hasn't been emitted yet. Carried over to the next step.
    double mEmissionRemainder = 0;
    /// The object's position in the last step. Empty before the first step of a playback.
    std::optional<Vector3> mLastPosition;
    RandomSequence mRandom;
    uint32_t mPlays = 0;
    bool mEmitting = false;
    bool mPaused = false;
};

}  // namespace Quillory
