#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "engine/particles/Particle.h"

namespace Quillory {

// All emitters of a `BatchedParticleSystem` share one list of particles. Each particle has its emitter's ID as its
// `randomSeed`.

/// Maps the IDs of emitters to values. Uses a sorted vector, which keeps its memory when cleared, because the map is
/// constantly refilled.
template <class T>
class EmitterMap {
public:
    using Entry = std::pair<uint32_t, T>;

    T* Find(uint32_t emitterId) {
        const auto at = LowerBound(emitterId);
        return at != mEntries.end() && at->first == emitterId ? &at->second : nullptr;
    }
    /// Returns the emitter's value. If there is none, adds `value` first.
    T& Add(uint32_t emitterId, const T& value) {
        T* known = Find(emitterId);
        return known ? *known : mEntries.insert(LowerBound(emitterId), {emitterId, value})->second;
    }
    bool Remove(uint32_t emitterId) { return Find(emitterId) && (mEntries.erase(LowerBound(emitterId)), true); }
    void Clear() { mEntries.clear(); }
    const std::vector<Entry>& Entries() const { return mEntries; }

private:
    auto LowerBound(uint32_t emitterId) { return std::ranges::lower_bound(mEntries, emitterId, {}, &Entry::first); }

    std::vector<Entry> mEntries;
};

struct ParticleMinMaxSeed {
    float min = 0, max = 0;
};

/// Hidden particles are moved to this position, where they stay for the rest of their lifetime.
inline constexpr Vector3 kHiddenParticle{-5000, -5000, -5000};

/// Hides the particles of the listed emitters, and clears the list.
struct ParticleRemoveJob {
    std::vector<uint32_t> kToRemoveParticleIDList;

    void Execute(std::span<Particle> particles);
};

/// Randomizes the speeds of the listed emitters' particles, moves particles with their emitters, and hides particles of
/// removed emitters. Each step can be disabled.
struct ParticleUpdateJob : ParticleRemoveJob {
    bool bEnablePosJob = false, bEnableSpeedJob = false, bEnableRemoveJob = false;
    /// Current positions of all emitters. Filled by the `BatchedParticleSystem`.
    EmitterMap<Vector3> kEmitterPositionMap;
    /// Speed ranges of the emitters that have just emitted particles. Filled by the `BatchedParticleSystem`, and
    /// cleared by `Execute`.
    EmitterMap<ParticleMinMaxSeed> kRandomSpeedMap;

    void Execute(std::span<Particle> particles);
};

/// Gives random speeds to the particles of the listed emitters. For each emitter, this only changes its first group of
/// adjacent particles. Its other particles keep their speeds.
struct ParticleUpdateJob_Speed {
    EmitterMap<ParticleMinMaxSeed> m_kRandomSpeedMap;

    void Execute(std::span<Particle> particles);
};

/// Does nothing. Used to measure the overhead of a job.
struct ParticleDebugJob {
    void Execute(std::span<Particle>) {}
};

}  // namespace Quillory
