#pragma once

#include <cstdint>

namespace Quillory {

constexpr float kPi = 3.14159274f;
constexpr float kDegreesToRadians = 0.0174532924f;
constexpr float kRadiansToDegrees = 57.29578f;

/// Rounds towards zero. Clamps values that are out of range, and returns 0 for NaN.
int32_t ToInt(double value);
int64_t ToLong(double value);

/// Rounds to the nearest integer. Halves are rounded to the even neighbour.
double RoundHalfEven(double value);
inline int32_t RoundToInt(double value) {
    return ToInt(RoundHalfEven(value));
}

constexpr float Clamp01(float value) {
    return value > 0 ? (value < 1 ? value : 1) : 0;
}
constexpr float Lerp(float from, float to, float part) {
    return from + (to - from) * Clamp01(part);
}
constexpr float LerpUnclamped(float from, float to, float part) {
    return from + (to - from) * part;
}
/// Returns the position of `value` between `from` (0) and `to` (1), clamped to 0..1. Returns 0 if `from` equals `to`.
constexpr float InverseLerp(float from, float to, float value) {
    return from == to ? 0 : Clamp01((value - from) / (to - from));
}
/// Moves by at most `step` towards `to`.
float MoveTowards(float from, float to, float step);

/// Wraps the value into [0, length]. Also works for negative values.
float Repeat(float value, float length);

/// Returns the shortest rotation from one angle to another, in degrees. The result is in (-180, 180].
float DeltaAngle(float from, float to);
/// Interpolates between two angles along the shorter arc. The result isn't wrapped: halfway from 350 to 20 is 365.
float LerpAngle(float from, float to, float part);

/// Moves towards `to` like a spring, without overshooting. Arrives after about `smoothTime` seconds. Call this in each
/// frame, and pass the same variable for `velocity` each time.
float SmoothDamp(float from, float to, float& velocity, float smoothTime, float deltaTime, float maxSpeed = 1e30f);

}  // namespace Quillory
