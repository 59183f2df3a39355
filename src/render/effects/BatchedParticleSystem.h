#pragma once

#include "engine/particles/ParticleSystem.h"
#include "render/effects/ParticleJobs.h"

namespace Quillory {

class BatchedParticleEmitter;

/// Emits the particles of many emitters through the one particle system on its object.
class BatchedParticleSystem final : public Component, public ParticleListener {
public:
    /// The most particles that one rule of one emitter emits in one update.
    static constexpr int32_t MAX_PARTICLES = 100;

    /// Particles fly from where their emitter is now, and vanish with it.
    bool _enableAutoTransformSync = false;
    /// With each emission, all particles of the emitter draw a speed from its range.
    bool _enableStartSpeedRandom = false;
    /// Particles vanish with their emitter.
    bool _enableDestroyImmediate = false;

    FIELDS(BatchedParticleSystem, _enableAutoTransformSync, _enableStartSpeedRandom, _enableDestroyImmediate)

    /// An emitter that is in already goes on as it is, unless it was about to leave.
    void AddEmitter(BatchedParticleEmitter& emitter);
    /// The emitter leaves with the next update.
    void RemoveEmitter(const BatchedParticleEmitter* emitter);
    /// Lets `fTime` seconds pass, and gives the count of the emitters that stay.
    int32_t OnUpdate(float fTime);
    void UpdateSingleEmitter(BatchedParticleEmitter& emitter, float fUpdateTime);
    void SyncTransform(const BatchedParticleEmitter& emitter);

    /// Takes over the three switches. The system is in service from now until `ReleaseJobData`.
    void CreateJobData();
    void ReleaseJobData() { _particleJob.reset(); }
    bool IsInService() const { return _particleJob.has_value(); }
    /// Forgets the emitters; their particles stay.
    void OnClear() { _emitters.Clear(); }

    void OnParticleUpdateJob(std::span<Particle> particles) override;

protected:
    void Awake() override { CreateJobData(); }

private:
    void _HandleEmitByTime(BatchedParticleEmitter& emitter, float owed);
    void _HandleEmitByBurst(BatchedParticleEmitter& emitter);
    void _HandleEmitByDistance(BatchedParticleEmitter& emitter, float rate);
    void EmitEach(BatchedParticleEmitter& emitter, int32_t count);
    void FinishRule(BatchedParticleEmitter& emitter);
    void CheckStartSpeed(const BatchedParticleEmitter& emitter);
    void Drop(uint32_t seed);

    Ref<ParticleSystem> _particleSystem;
    SeedMap<Ref<BatchedParticleEmitter>> _emitters;
    std::vector<uint32_t> m_kToRemoveEmitters;
    std::optional<ParticleUpdateJob> _particleJob;
};

}  // namespace Quillory
