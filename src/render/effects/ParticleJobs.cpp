#include "render/effects/ParticleJobs.h"

#include <bit>

namespace Quillory {

namespace {

/// Calls `apply` for each particle, with the result of `lookUp` for the particle's seed. Calls `lookUp` only once for
/// adjacent particles with the same seed, such as those of one emitter.
template <class LookUp, class Apply>
void ForRuns(std::span<Particle> particles, LookUp&& lookUp, Apply&& apply) {
    for (auto at = particles.begin(); at != particles.end();) {
        const uint32_t seed = at->randomSeed;
        const auto found = lookUp(seed);
        for (; at != particles.end() && at->randomSeed == seed; ++at) apply(*at, found);
    }
}

template <class LookUp>
void RandomizeSpeeds(std::span<Particle> particles, LookUp&& lookUp) {
    auto state = static_cast<uint32_t>(particles.size());
    const auto advance = [&] {
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
    };
    advance();
    ForRuns(particles, lookUp, [&](Particle& particle, const auto& range) {
        if (!range) return;
        const float part = std::bit_cast<float>(0x3F800000u | state >> 9) - 1;
        advance();
        particle.velocity = particle.velocity.Normalized() * (range->min + part * (range->max - range->min));
    });
}

}  // namespace

void ParticleRemoveJob::Execute(std::span<Particle> particles) {
    if (kToRemoveParticleIDList.empty()) return;
    std::ranges::sort(kToRemoveParticleIDList);
    ForRuns(
        particles, [&](uint32_t seed) { return std::ranges::binary_search(kToRemoveParticleIDList, seed); },
        [](Particle& particle, bool removed) {
            if (removed) particle.position = kHiddenParticle;
        });
    kToRemoveParticleIDList.clear();
}

void ParticleUpdateJob::Execute(std::span<Particle> particles) {
    if (bEnableSpeedJob) {
        RandomizeSpeeds(particles, [&](uint32_t seed) { return kRandomSpeedMap.Find(seed); });
        kRandomSpeedMap.Clear();
    }
    if (bEnablePosJob) {
        ForRuns(
            particles, [&](uint32_t seed) { return kEmitterPositionMap.Find(seed); },
            [](Particle& particle, const Vector3* emitter) {
                particle.position = emitter ? *emitter + particle.velocity * particle.age : kHiddenParticle;
            });
    }
    if (bEnableRemoveJob) ParticleRemoveJob::Execute(particles);
}

void ParticleUpdateJob_Speed::Execute(std::span<Particle> particles) {
    RandomizeSpeeds(particles, [&](uint32_t seed) {
        std::optional<ParticleMinMaxSeed> range;
        if (const auto* found = m_kRandomSpeedMap.Find(seed)) range = *found;
        m_kRandomSpeedMap.Remove(seed);
        return range;
    });
}

}  // namespace Quillory
