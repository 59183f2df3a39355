#include "engine/math/Random.h"

#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

/// 64 well-mixed bits a step from a counter.
struct Generator {
    uint64_t state = 0x51A7E5EEDull;

    uint64_t Next() {
        uint64_t bits = state += 0x9E3779B97F4A7C15ull;
        bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9ull;
        bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EBull;
        return bits ^ (bits >> 31);
    }
};

}  // namespace

void Random::Seed(uint64_t seed) {
    Runtime::State<Generator>().state = seed;
}

int32_t Random::Range(int32_t from, int32_t to) {
    if (to <= from) return from;
    const uint64_t count = static_cast<uint64_t>(int64_t(to) - from);
    // The upper half of the product: no division, and a bias below one in 2^32.
    const uint64_t drawn = (Runtime::State<Generator>().Next() >> 32) * count >> 32;
    return static_cast<int32_t>(from + static_cast<int64_t>(drawn));
}

float Random::Range(float from, float to) {
    const auto part = static_cast<float>(Runtime::State<Generator>().Next() >> 40) / static_cast<float>((1 << 24) - 1);
    return from + (to - from) * part;
}

}  // namespace Quillory
