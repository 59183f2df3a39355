#pragma once

#include <cstdint>

namespace Quillory {

constexpr float kPi = 3.14159274f;
constexpr float kDegreesToRadians = 0.0174532924f;
constexpr float kRadiansToDegrees = 57.29578f;

/// Towards zero; what does not fit becomes the nearest limit, NaN becomes 0.
int32_t ToInt(double value);
int64_t ToLong(double value);

/// Halves go to the even neighbour.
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
/// The part of the way, 0 to 1, at which the value lies; 0 for a way without length.
constexpr float InverseLerp(float from, float to, float value) {
    return from == to ? 0 : Clamp01((value - from) / (to - from));
}
/// At most `step` towards the target.
float MoveTowards(float from, float to, float step);

/// Into [0, length], also for values below zero.
float Repeat(float value, float length);

/// The short way from one angle to another, in (-180, 180].
float DeltaAngle(float from, float to);
/// Goes the short way and does not wrap its result: half-way from 350 to 20 is 365.
float LerpAngle(float from, float to, float part);

/// One step of a spring that arrives in about `smoothTime` and never overshoots. The caller keeps the velocity.
float SmoothDamp(float from, float to, float& velocity, float smoothTime, float deltaTime, float maxSpeed = 1e30f);

}  // namespace Quillory
