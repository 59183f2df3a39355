#include "render/effects/BatchedParticleSystem.h"

#include "core/profiling/ProfilerFactory.h"
#include "engine/scene/ComponentClass.h"
#include "render/effects/BatchedParticleEmitter.h"

namespace Quillory {

namespace {

/// Returns how many whole particles are due, but at most `MAX_PARTICLES`. Leaves only the fraction in `counter`.
int32_t TakeWholeParticles(float& counter) {
    const int32_t count = std::min(ToInt(counter), BatchedParticleSystem::MAX_PARTICLES);
    counter = std::isfinite(counter) ? std::fmod(counter, 1.0f) : 0;
    return count;
}

}  // namespace

void BatchedParticleSystem::CreateJobData() {
    _particleSystem = GetComponent<ParticleSystem>();
    _particleJob.emplace();
    _particleJob->bEnablePosJob = _enableAutoTransformSync;
    _particleJob->bEnableSpeedJob = _enableStartSpeedRandom;
    _particleJob->bEnableRemoveJob = _enableDestroyImmediate;
}

void BatchedParticleSystem::OnParticleUpdateJob(std::span<Particle> particles) {
    if (_particleJob) _particleJob->Execute(particles);
}

void BatchedParticleSystem::AddEmitter(BatchedParticleEmitter& emitter) {
    const uint32_t id = emitter.UniqueID();
    const bool wasLeaving = std::erase(m_kToRemoveEmitters, id) > 0;
    if (_emitters.Find(id) && !wasLeaving) return;

    // If the emitter was removed earlier, the job that hides its particles may not have run yet, because it only runs
    // while there are particles. Remove the emitter from the job's list, so that its new particles aren't hidden.
    if (_particleJob) std::erase(_particleJob->kToRemoveParticleIDList, id);

    emitter.Reset();
    _emitters.Add(id, &emitter);
}

void BatchedParticleSystem::RemoveEmitter(const BatchedParticleEmitter* emitter) {
    if (emitter && _emitters.Find(emitter->UniqueID())) m_kToRemoveEmitters.push_back(emitter->UniqueID());
}

int32_t BatchedParticleSystem::OnUpdate(float fTime) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("FrameUpdate:BatchedParticleSystem");
    for (const auto& [id, emitter] : _emitters.Entries()) {
        if (emitter) UpdateSingleEmitter(*emitter, fTime);
        else m_kToRemoveEmitters.push_back(id);
    }
    for (const uint32_t id : m_kToRemoveEmitters) Drop(id);
    m_kToRemoveEmitters.clear();
    return static_cast<int32_t>(_emitters.Entries().size());
}

void BatchedParticleSystem::Drop(uint32_t emitterId) {
    if (!_emitters.Remove(emitterId) || !_particleJob) return;
    _particleJob->kEmitterPositionMap.Remove(emitterId);
    _particleJob->kRandomSpeedMap.Remove(emitterId);
    if (_particleJob->bEnableRemoveJob) _particleJob->kToRemoveParticleIDList.push_back(emitterId);
}

void BatchedParticleSystem::UpdateSingleEmitter(BatchedParticleEmitter& emitter, float fUpdateTime) {
    if (!emitter.IsActive || !_particleSystem) return;
    const auto profiler = ProfilerFactory::GetAndStartProfiler("FrameUpdate:UpdateSingleEmitter");
    if (const float rate = emitter.GetEmissionRate(); rate > 0) _HandleEmitByTime(emitter, fUpdateTime * rate);
    _HandleEmitByBurst(emitter);
    if (const float rate = emitter.GetRateOverDistance(); rate > 0) _HandleEmitByDistance(emitter, rate);

    emitter.ElapsedTime += fUpdateTime;
    // At the end of its duration, this restarts or stops the emitter.
    emitter.InternalUpdate();
    SyncTransform(emitter);
}

void BatchedParticleSystem::_HandleEmitByTime(BatchedParticleEmitter& emitter, float newParticles) {
    // `EmissionTimer` is the number of particles that are due, not a time. Don't increase it in an update that emits
    // particles: the rates in the templates are tuned to this.
    if (emitter.EmissionTimer < 1) {
        emitter.EmissionTimer += newParticles;
        return;
    }
    EmitEach(emitter, TakeWholeParticles(emitter.EmissionTimer));
    FinishEmission(emitter);
}

void BatchedParticleSystem::_HandleEmitByBurst(BatchedParticleEmitter& emitter) {
    for (size_t i = 0; i < emitter.CurrentBurstCycle.size(); ++i) {
        // How often the burst has been emitted.
        int32_t& cycle = emitter.CurrentBurstCycle[i];
        if (cycle >= emitter.BurstCycles[i]) continue;
        const float nextTime = emitter.BurstStartTime[i] + emitter.BurstInterval[i] * float(cycle);
        if (emitter.ElapsedTime < nextTime) continue;

        const int32_t count = std::min(emitter.BurstCount[i], MAX_PARTICLES);
        const bool sharesStartValues = emitter._burstEmitMode;
        if (sharesStartValues) _particleSystem->Emit(count, emitter.GetEmitParams(*_particleSystem));
        else EmitEach(emitter, count);
        FinishEmission(emitter);
        ++cycle;
    }
}

void BatchedParticleSystem::_HandleEmitByDistance(BatchedParticleEmitter& emitter, float rate) {
    const float distance = emitter.GetDeltaDistanceFromLastUpdate();
    emitter.EmitDistanceCounter += distance * rate;
    if (emitter.EmitDistanceCounter < 1) return;
    const int32_t count = TakeWholeParticles(emitter.EmitDistanceCounter);

    // Spread the particles evenly along the distance: the first one at the emitter, the last one where the emitter was
    // before. This assumes that the emitter moves in the direction in which it faces.
    const int32_t gaps = std::max(count - 1, 1);
    const Vector3 stepBack = emitter.GetTransform().Forward() * (-distance / float(gaps));
    for (int32_t i = 0; i < count; ++i) {
        EmitParams params = emitter.GetEmitParams(*_particleSystem);
        params.position = params.position.value_or(Vector3()) + stepBack * float(i);
        _particleSystem->Emit(1, params);
    }
    FinishEmission(emitter);
}

void BatchedParticleSystem::EmitEach(BatchedParticleEmitter& emitter, int32_t count) {
    for (int32_t i = 0; i < count; ++i) _particleSystem->Emit(1, emitter.GetEmitParams(*_particleSystem));
}

void BatchedParticleSystem::FinishEmission(BatchedParticleEmitter& emitter) {
    emitter.PostEmitCall(*_particleSystem);
    CheckStartSpeed(emitter);
}

void BatchedParticleSystem::CheckStartSpeed(const BatchedParticleEmitter& emitter) {
    const MinMaxCurve& speed = emitter._startSpeed.value;
    if (!_particleJob || !_particleJob->bEnableSpeedJob || (speed.constantMin == 0 && speed.constantMax == 0)) return;
    _particleJob->kRandomSpeedMap.Add(emitter.UniqueID(), {speed.constantMin, speed.constantMax});
}

void BatchedParticleSystem::SyncTransform(const BatchedParticleEmitter& emitter) {
    if (!_particleJob || !_particleJob->bEnablePosJob) return;
    _particleJob->kEmitterPositionMap.Add(emitter.UniqueID(), {}) = emitter.GetTransform().Position();
}

REGISTER_COMPONENT(BatchedParticleSystem)

}  // namespace Quillory
