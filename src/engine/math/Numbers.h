#pragma once

#include <cstdint>

namespace Quillory {

constexpr float kDegreesToRadians = 0.0174532924f;
constexpr float kRadiansToDegrees = 57.29578f;

/// Towards zero; what does not fit becomes the nearest limit, NaN becomes 0.
int32_t ToInt(double value);
int64_t ToLong(double value);

/// Halves go to the even neighbour.
double RoundHalfEven(double value);
inline int32_t RoundToInt(double value) { return ToInt(RoundHalfEven(value)); }

constexpr float Clamp01(float value) { return value > 0 ? (value < 1 ? value : 1) : 0; }
constexpr float Lerp(float from, float to, float part) { return from + (to - from) * Clamp01(part); }

}  // namespace Quillory
