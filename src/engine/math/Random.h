#pragma once

#include <cstdint>

#include "engine/math/Vector.h"

namespace Quillory {

/// A run of random numbers of its own, for what must not disturb the game's: an effect, a job.
class RandomSequence {
public:
    explicit RandomSequence(uint64_t seed = 0x51A7E5EEDull) : mState(seed) {}

    /// 64 well-mixed bits.
    uint64_t Next() {
        uint64_t bits = mState += 0x9E3779B97F4A7C15ull;
        bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9ull;
        bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EBull;
        return bits ^ (bits >> 31);
    }
    /// 0 to 1, both included.
    float Value() { return static_cast<float>(Next() >> 40) / static_cast<float>((1 << 24) - 1); }
    /// As those of `Random`.
    int32_t Range(int32_t from, int32_t to);
    float Range(float from, float to) { return from + (to - from) * Value(); }
    Vector2 InsideUnitCircle();
    Vector3 InsideUnitSphere();
    Vector3 OnUnitSphere();

private:
    uint64_t mState;
};

/// The game's random numbers; the same seed gives the same run.
class Random {
public:
    static void Seed(uint64_t seed);
    /// Other numbers at every start.
    static void SeedFromSystem();
    /// From `from` up to, but without, `to`; `from` when there is nothing between.
    static int32_t Range(int32_t from, int32_t to);
    /// Both ends included.
    static float Range(float from, float to);
    /// 0 to 1, both included.
    static float Value();

    /// Evenly spread.
    static Vector2 InsideUnitCircle();
    static Vector3 InsideUnitSphere();
    static Vector3 OnUnitSphere();
};

}  // namespace Quillory
