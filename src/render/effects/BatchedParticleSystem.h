#pragma once

#include "engine/particles/ParticleSystem.h"
#include "render/effects/ParticleJobs.h"

namespace Quillory {

class BatchedParticleEmitter;

/// Emits the particles of many emitters through one particle system, which must be on the same object.
class BatchedParticleSystem final : public Component, public ParticleListener {
public:
    /// Maximum number of particles that an emitter emits at once, whether by time, by distance or in a burst.
    static constexpr int32_t MAX_PARTICLES = 100;

    /// Whether particles move with their emitter, and disappear with it.
    bool _enableAutoTransformSync = false;
    /// Whether all particles of an emitter get new random speeds each time it emits.
    bool _enableStartSpeedRandom = false;
    /// Whether particles disappear as soon as their emitter is removed.
    bool _enableDestroyImmediate = false;

    FIELDS(BatchedParticleSystem, _enableAutoTransformSync, _enableStartSpeedRandom, _enableDestroyImmediate)

    /// Adds and resets an emitter. Does nothing if the emitter is already in the system and not about to be removed.
    void AddEmitter(BatchedParticleEmitter& emitter);
    /// Removes the emitter in the next update.
    void RemoveEmitter(const BatchedParticleEmitter* emitter);
    /// Advances all emitters by `fTime` seconds. Returns the number of emitters that remain.
    int32_t OnUpdate(float fTime);
    /// Advances an emitter by `fUpdateTime` seconds, and emits the particles that are due.
    void UpdateSingleEmitter(BatchedParticleEmitter& emitter, float fUpdateTime);
    void SyncTransform(const BatchedParticleEmitter& emitter);

    /// Applies this component's settings. From then on, emitters can use the system, until `ReleaseJobData` is called.
    void CreateJobData();
    void ReleaseJobData() { _particleJob.reset(); }
    bool IsInService() const { return _particleJob.has_value(); }
    /// Removes the emitters, but not their particles.
    void OnClear() { _emitters.Clear(); }

    void OnParticleUpdateJob(std::span<Particle> particles) override;

protected:
    void Awake() override { CreateJobData(); }

private:
    // In the following functions and maps, an emitter is identified by its `UniqueID`. Its particles carry the same
    // number as their random seed.

    /// Emits the particles for `EmissionRate`. `newParticles` is the number that has become due since the last update.
    void _HandleEmitByTime(BatchedParticleEmitter& emitter, float newParticles);
    /// Emits the bursts that are due. Each burst of an emitter is repeated several times, at a fixed interval.
    void _HandleEmitByBurst(BatchedParticleEmitter& emitter);
    /// Emits particles for the distance that the emitter has moved since the last update. `rate` is the number of
    /// particles per metre.
    void _HandleEmitByDistance(BatchedParticleEmitter& emitter, float rate);
    /// Emits particles, each with its own random start values.
    void EmitEach(BatchedParticleEmitter& emitter, int32_t count);
    /// Must be called after an emitter has emitted particles.
    void FinishEmission(BatchedParticleEmitter& emitter);
    /// If the emitter has a range of start speeds, gives its particles random speeds from this range.
    void CheckStartSpeed(const BatchedParticleEmitter& emitter);
    /// Removes an emitter and, if `_enableDestroyImmediate` is true, its particles.
    void Drop(uint32_t emitterId);

    Ref<ParticleSystem> _particleSystem;
    EmitterMap<Ref<BatchedParticleEmitter>> _emitters;
    std::vector<uint32_t> m_kToRemoveEmitters;
    std::optional<ParticleUpdateJob> _particleJob;
};

}  // namespace Quillory
