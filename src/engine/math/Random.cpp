/*
 * Turns the raw bits of a `RandomSequence` into integers and evenly spread points. The static
 * functions of `Random` forward to one sequence kept in `Runtime::State`. Each draw advances it,
 * so a seed repeats the same results only if the calls also come in the same order.
 */
#include "engine/math/Random.h"

#include <sys/random.h>

#include <algorithm>
#include <ctime>

#include "engine/base/Runtime.h"
#include "engine/math/Numbers.h"

namespace Quillory {

int32_t RandomSequence::Range(int32_t from, int32_t to) {
    // An empty range returns without drawing, so the sequence doesn't advance.
    if (to <= from) return from;
    // Subtract in 64 bits, because the span of two `int32_t` can exceed 32 bits.
    const uint64_t count = static_cast<uint64_t>(int64_t(to) - from);
    // Use the upper half of the product instead of a remainder. This is faster, and the bias is less than one in 2^32.
    const uint64_t drawn = (Next() >> 32) * count >> 32;
    return static_cast<int32_t>(from + static_cast<int64_t>(drawn));
}

Vector2 RandomSequence::InsideUnitCircle() {
    const float angle = Value() * 2 * kPi;
    // Area grows with the squared radius, so the root prevents crowding at the centre: 0.25
    // becomes 0.5.
    return Vector2{std::cos(angle), std::sin(angle)} * std::sqrt(Value());
}

Vector3 RandomSequence::InsideUnitSphere() {
    const Vector3 direction = OnUnitSphere();
    return direction * std::cbrt(Value());
}

Vector3 RandomSequence::OnUnitSphere() {
    // Slices of equal height have equal area on a sphere, so a uniform height spreads the points
    // evenly.
    const float height = Range(-1.0f, 1.0f), angle = Value() * 2 * kPi;
    const float radius = std::sqrt(std::max(0.0f, 1 - height * height));
    return {radius * std::cos(angle), height, radius * std::sin(angle)};
}

static RandomSequence& GameSequence() {
    return Runtime::State<RandomSequence>();
}

void Random::Seed(uint64_t seed) {
    GameSequence() = RandomSequence(seed);
}

void Random::SeedFromSystem() {
    uint64_t seed = 0;
    // `GRND_NONBLOCK` fails instead of waiting for entropy; the clock then supplies the seed.
    if (::getrandom(&seed, sizeof seed, GRND_NONBLOCK) != sizeof seed) seed = static_cast<uint64_t>(std::time(nullptr));
    Seed(seed);
}

int32_t Random::Range(int32_t from, int32_t to) {
    return GameSequence().Range(from, to);
}

float Random::Range(float from, float to) {
    return GameSequence().Range(from, to);
}

float Random::Value() {
    return GameSequence().Value();
}

Vector2 Random::InsideUnitCircle() {
    return GameSequence().InsideUnitCircle();
}

Vector3 Random::InsideUnitSphere() {
    return GameSequence().InsideUnitSphere();
}

Vector3 Random::OnUnitSphere() {
    return GameSequence().OnUnitSphere();
}

}  // namespace Quillory
