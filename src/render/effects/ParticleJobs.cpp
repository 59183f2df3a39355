#include "render/effects/ParticleJobs.h"

#include <bit>

namespace Quillory {

namespace {

/// Calls `apply(particle, value)` for each particle. `value` is what `lookUp(emitterId)` returns for the particle's
/// emitter; it is looked up once for each group of adjacent particles that have the same emitter.
template <class LookUp, class Apply>
void ForEachByEmitter(std::span<Particle> particles, LookUp&& lookUp, Apply&& apply) {
    for (auto particle = particles.begin(); particle != particles.end();) {
        const uint32_t emitterId = particle->randomSeed;
        const auto value = lookUp(emitterId);
        for (; particle != particles.end() && particle->randomSeed == emitterId; ++particle) apply(*particle, value);
    }
}

/// A fast random number generator (xorshift).
class FastRandom {
public:
    /// If `seed` is 0, all numbers are 0.
    explicit FastRandom(uint32_t seed) : mState(seed) { Advance(); }

    /// Returns a number from 0 up to, but not including, 1.
    float Next() {
        // Use 23 random bits as the fraction of a float. With the sign and exponent of the number 1, this is a number
        // from 1 to 2.
        const float fromOneToTwo = std::bit_cast<float>(0x3F800000u | mState >> 9);
        Advance();
        return fromOneToTwo - 1;
    }

private:
    void Advance() {
        mState ^= mState << 13;
        mState ^= mState >> 17;
        mState ^= mState << 5;
    }

    uint32_t mState;
};

/// Gives particles a random speed in their current direction. `lookUp(emitterId)` returns the emitter's speed range; if
/// it is null, the emitter's particles keep their speeds.
template <class LookUp>
void RandomizeSpeeds(std::span<Particle> particles, LookUp&& lookUp) {
    FastRandom random(static_cast<uint32_t>(particles.size()));
    ForEachByEmitter(particles, lookUp, [&](Particle& particle, const auto& range) {
        if (!range) return;
        const float speed = range->min + random.Next() * (range->max - range->min);
        particle.velocity = particle.velocity.Normalized() * speed;
    });
}

}  // namespace

// Hides the particles of emitters that were removed.
void ParticleRemoveJob::Execute(std::span<Particle> particles) {
    // Despite its name, this list contains the IDs of emitters. All their particles are hidden.
    if (kToRemoveParticleIDList.empty()) return;
    std::ranges::sort(kToRemoveParticleIDList);
    const auto isListed = [&](uint32_t emitterId) {
        return std::ranges::binary_search(kToRemoveParticleIDList, emitterId);
    };
    ForEachByEmitter(particles, isListed, [](Particle& particle, bool isEmitterListed) {
        if (isEmitterListed) particle.position = kHiddenParticle;
    });
    kToRemoveParticleIDList.clear();
}

// Carries out the jobs that are enabled: new particles get random speeds, all particles follow their emitters, and
// those of removed emitters are hidden.
void ParticleUpdateJob::Execute(std::span<Particle> particles) {
    if (bEnableSpeedJob) {
        // Only emitters that have just emitted particles are in this map.
        RandomizeSpeeds(particles, [&](uint32_t emitterId) { return kRandomSpeedMap.Find(emitterId); });
        kRandomSpeedMap.Clear();
    }
    if (bEnablePosJob) {
        // Move the particles with their emitters. If an emitter has no position, it was removed.
        const auto findEmitter = [&](uint32_t emitterId) { return kEmitterPositionMap.Find(emitterId); };
        ForEachByEmitter(particles, findEmitter, [](Particle& particle, const Vector3* emitterPosition) {
            particle.position = emitterPosition ? *emitterPosition + particle.velocity * particle.age : kHiddenParticle;
        });
    }
    if (bEnableRemoveJob) ParticleRemoveJob::Execute(particles);
}

// Gives new particles random speeds within the range of their emitter.
void ParticleUpdateJob_Speed::Execute(std::span<Particle> particles) {
    // Returns the emitter's speed range, and removes it from the map, so that it is only used for the first group of
    // adjacent particles with this emitter.
    const auto takeRange = [&](uint32_t emitterId) -> std::optional<ParticleMinMaxSeed> {
        const ParticleMinMaxSeed* found = m_kRandomSpeedMap.Find(emitterId);
        if (!found) return std::nullopt;
        const ParticleMinMaxSeed range = *found;
        m_kRandomSpeedMap.Remove(emitterId);
        return range;
    };
    RandomizeSpeeds(particles, takeRange);
}

}  // namespace Quillory
