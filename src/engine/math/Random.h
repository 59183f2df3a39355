#pragma once

#include <cstdint>

#include "engine/math/Vector.h"

namespace Quillory {

/// An independent sequence of random numbers. Used by effects and jobs, which must not influence the random numbers of
/// the game itself.
class RandomSequence {
public:
    explicit RandomSequence(uint64_t seed = 0x51A7E5EEDull) : mState(seed) {}

    /// Returns 64 random bits.
    uint64_t Next() {
        uint64_t bits = mState += 0x9E3779B97F4A7C15ull;
        bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9ull;
        bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EBull;
        return bits ^ (bits >> 31);
    }
    /// Returns a number from 0 to 1, both included.
    float Value() { return static_cast<float>(Next() >> 40) / static_cast<float>((1 << 24) - 1); }
    /// These functions work like those in `Random`.
    int32_t Range(int32_t from, int32_t to);
    float Range(float from, float to) { return from + (to - from) * Value(); }
    Vector2 InsideUnitCircle();
    Vector3 InsideUnitSphere();
    Vector3 OnUnitSphere();

private:
    uint64_t mState;
};

/// The game's random numbers. The same seed always produces the same numbers.
class Random {
public:
    static void Seed(uint64_t seed);
    /// Uses a different seed on every start.
    static void SeedFromSystem();
    /// Returns an integer from `from` to `to - 1`. If that range is empty, returns `from`.
    static int32_t Range(int32_t from, int32_t to);
    /// Returns a number from `from` to `to`, both included.
    static float Range(float from, float to);
    /// Returns a number from 0 to 1, both included.
    static float Value();

    /// These functions return uniformly distributed points.
    static Vector2 InsideUnitCircle();
    static Vector3 InsideUnitSphere();
    static Vector3 OnUnitSphere();
};

}  // namespace Quillory
