#pragma once

#include <span>

#include "engine/math/Bounds.h"
#include "engine/math/Random.h"
#include "engine/particles/Particle.h"
#include "engine/particles/ParticleModules.h"

namespace Quillory {

/// For components beside a particle system; they are called inside its update while they are enabled.
class ParticleListener {
public:
    /// After the particles have moved. The span is valid until the system is told to emit or clear.
    virtual void OnParticleUpdateJob(std::span<Particle>) {}
    /// Once a frame for each object that was hit; `GetCollisionEvents` tells where.
    virtual void OnParticleCollision(SceneObject&) {}
    /// Particles have entered a trigger collider; `Entered` tells which.
    virtual void OnParticleTrigger() {}

protected:
    ~ParticleListener() = default;
};

/// Emits and moves particles, with or without a picture. Switching its object off clears and stops it.
class ParticleSystem final : public Component {
public:
    /// Whatever `maxParticles` says.
    static constexpr int32_t kMostParticles = 100'000;

    /// In the world: the box around the particles' centres, their largest size and their highest speed.
    struct Spread {
        Bounds places;
        float size = 0;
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

    /// Goes on after a pause; else starts the emission anew, unless it is running. Children are the systems on the
    /// active objects below this one.
    void Play(bool withChildren = true);
    void Pause(bool withChildren = true);
    /// Ends the emission; the particles live on.
    void Stop(bool withChildren = true);
    void Clear(bool withChildren = true);

    /// It emits or has particles, and is not paused.
    bool IsPlaying() const { return !mPaused && !IsStopped(); }
    bool IsEmitting() const { return mEmitting && !mPaused; }
    /// The emission is over and no particle is left.
    bool IsStopped() const { return !mEmitting && mParticles.empty(); }

    /// At once, also while it is stopped; as many as the limit lets in.
    void Emit(int32_t count, const EmitParams& params = {});
    /// Moves this system alone on by so many seconds, as a frame does.
    void Simulate(float seconds);

    /// Oldest first; may be written. Valid until the system emits, clears or moves on.
    std::span<Particle> Particles() { return mParticles; }
    std::span<const Particle> Particles() const { return mParticles; }
    size_t ParticleCount() const { return mParticles.size(); }
    /// The transform in whose local coordinates the particles are; none for the world.
    const Transform* Space() const;
    /// Appends all particles as they are seen.
    void AppendDrawn(std::vector<DrawnParticle>& drawn) const;
    /// Rather too large than too small.
    Spread GetSpread() const;

    /// Replaces the list by the hits of the last step on that object.
    void GetCollisionEvents(const SceneObject& other, std::vector<ParticleCollisionEvent>& events) const;
    /// Those that entered a trigger collider in the last step.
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
    void Tell();
    void Reseed();
    /// With the velocity over lifetime.
    Vector3 VelocityOf(const Particle& particle) const;
    template <class Call>
    void ForFamily(bool withChildren, Call&& call);
    template <class Call>
    void ForListeners(Call&& call);

    std::vector<Particle> mParticles;
    std::vector<ParticleCollisionEvent> mCollisions;
    std::vector<Particle> mEntered;
    /// Seconds into the duration; below 0 during the delay.
    double mTime = 0;
    /// The part of a particle that the rate still owes.
    double mOwed = 0;
    /// Where the object stood at the last step of this play.
    std::optional<Vector3> mLastPlace;
    RandomSequence mRandom;
    uint32_t mPlays = 0;
    bool mEmitting = false;
    bool mPaused = false;
};

}  // namespace Quillory
