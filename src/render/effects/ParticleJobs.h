#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "engine/particles/Particle.h"

namespace Quillory {

/// Values by the seed of an emitter. It keeps its memory, since it is filled and emptied all the time.
template <class T>
class SeedMap {
public:
    using Entry = std::pair<uint32_t, T>;

    T* Find(uint32_t seed) {
        const auto at = PlaceOf(seed);
        return at != mEntries.end() && at->first == seed ? &at->second : nullptr;
    }
    /// The value of the seed; one that it has already stays.
    T& Add(uint32_t seed, const T& value) {
        T* known = Find(seed);
        return known ? *known : mEntries.insert(PlaceOf(seed), {seed, value})->second;
    }
    bool Remove(uint32_t seed) { return Find(seed) && (mEntries.erase(PlaceOf(seed)), true); }
    void Clear() { mEntries.clear(); }
    const std::vector<Entry>& Entries() const { return mEntries; }

private:
    auto PlaceOf(uint32_t seed) { return std::ranges::lower_bound(mEntries, seed, {}, &Entry::first); }

    std::vector<Entry> mEntries;
};

struct ParticleMinMaxSeed {
    float min = 0, max = 0;
};

/// A particle is hidden by being moved here, where it lives out its time.
inline constexpr Vector3 kHiddenParticle{-5000, -5000, -5000};

/// Hides the particles of the listed emitters, and forgets those.
struct ParticleRemoveJob {
    std::vector<uint32_t> kToRemoveParticleIDList;

    void Execute(std::span<Particle> particles);
};

/// Gives the particles of the listed emitters new speeds, ties all to their emitters, and hides those of removed ones.
struct ParticleUpdateJob : ParticleRemoveJob {
    bool bEnablePosJob = false, bEnableSpeedJob = false, bEnableRemoveJob = false;
    SeedMap<Vector3> kEmitterPositionMap;
    SeedMap<ParticleMinMaxSeed> kRandomSpeedMap;

    void Execute(std::span<Particle> particles);
};

/// New speeds alone, for the first run of particles of each listed emitter.
struct ParticleUpdateJob_Speed {
    SeedMap<ParticleMinMaxSeed> m_kRandomSpeedMap;

    void Execute(std::span<Particle> particles);
};

/// Does nothing: shows what a job costs by itself.
struct ParticleDebugJob {
    void Execute(std::span<Particle>) {}
};

}  // namespace Quillory
