/*
 * Converts doubles to integers without overflow, and steps, wraps and damps floats. The angle
 * functions form a chain: `LerpAngle` scales the result of `DeltaAngle`, which wraps the
 * difference with `Repeat`.
 */
#include "engine/math/Numbers.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/math/Vector.h"

namespace Quillory {

namespace {

template <class Integer>
Integer Saturate(double value) {
    using Limits = std::numeric_limits<Integer>;
    if (std::isnan(value)) return 0;
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    // As a double, the largest `int64_t` rounds up to 2^63, which no longer fits. `>=` keeps that
    // value away from the cast, where it would be undefined behaviour.
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
    return static_cast<Integer>(value);
}

}  // namespace

int32_t ToInt(double value) {
    return Saturate<int32_t>(value);
}

int64_t ToLong(double value) {
    return Saturate<int64_t>(value);
}

double RoundHalfEven(double value) {
    return std::nearbyint(value);
}

float MoveTowards(float from, float to, float step) {
    return std::abs(to - from) <= step ? to : from + (to >= from ? step : -step);
}

float Repeat(float value, float length) {
    // `floor` makes negative values wrap upwards: -30 with length 360 gives -30 + 360 = 330. The
    // clamp removes rounding errors at both ends.
    return length > 0 ? std::clamp(value - std::floor(value / length) * length, 0.0f, length) : 0;
}

float DeltaAngle(float from, float to) {
    const float delta = Repeat(to - from, 360);
    // From 20 to 350, `Repeat` gives 330, so the short way is -30.
    return delta > 180 ? delta - 360 : delta;
}

float LerpAngle(float from, float to, float part) {
    return from + DeltaAngle(from, to) * Clamp01(part);
}

float SmoothDamp(float from, float to, float& velocity, float smoothTime, float deltaTime, float maxSpeed) {
    Vector3 along{velocity};
    const float result = SmoothDamp(Vector3{from}, Vector3{to}, along, smoothTime, deltaTime, maxSpeed).x;
    velocity = along.x;
    return result;
}

}  // namespace Quillory
