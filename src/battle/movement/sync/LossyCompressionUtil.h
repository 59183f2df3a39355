#pragma once

#include <bit>

#include "battle/movement/Vector3Int.h"

namespace Quillory {

/// Quantization for the packed physics messages (halves are rounded up), and bit operations.
namespace LossyCompressionUtil {

/// Returns the yaw in half degrees, from 0 to 720.
int32_t QuantizedYawDeg(float fYawDeg);
/// Returns the position in steps of 1/32 m.
Vector3Int QuantizedPositionVector3(const Vector3& position);
inline Vector3 RestorePositionVector3(const Vector3Int& position) {
    return ToVector(position) * 0.03125f;
}
/// Returns the velocity in steps of 1/16 m/s.
Vector3Int QuantizedVelocityVector3(const Vector3& velocity);
inline Vector3 RestoreVelocityVector3(const Vector3Int& velocity) {
    return ToVector(velocity) * 0.0625f;
}

/// Zigzag encoding: 0, -1, 1, -2 become 0, 1, 2, 3.
constexpr uint32_t SignedToUnsigned(int32_t n) {
    return static_cast<uint32_t>(n << 1) ^ static_cast<uint32_t>(n >> 31);
}
constexpr int32_t UnsignedToSigned(uint32_t n) {
    return static_cast<int32_t>((n >> 1) ^ (0 - (n & 1)));
}

/// Returns whether `s1` is later than `s2`, for sequence numbers that wrap around.
constexpr bool SequenceGreaterThan(uint16_t s1, uint16_t s2) {
    return s1 > s2 ? s1 - s2 <= 32768 : s2 - s1 > 32768;
}
constexpr bool SequenceLessThan(uint16_t s1, uint16_t s2) {
    return SequenceGreaterThan(s2, s1);
}
constexpr int32_t BaselineDifference(uint16_t current, uint16_t baseline) {
    return static_cast<uint16_t>(current - baseline);
}

constexpr uint32_t SwapBytes(uint32_t x) {
    return std::rotl(x & 0xFF00FF00u, 8) | std::rotr(x & 0x00FF00FFu, 8);
}
constexpr int32_t PopCount(uint32_t x) {
    return std::popcount(x);
}
/// Returns the logarithm to base 2, rounded down. 0 for 0.
constexpr int32_t Log2(uint32_t x) {
    return static_cast<int32_t>(std::bit_width(x >> 1));
}
/// Returns the number of bits needed for a value in this range. The bounds may be signed or unsigned.
constexpr int32_t BitsRequired(int64_t min, int64_t max) {
    return Log2(static_cast<uint32_t>(max - min)) + 1;
}

}  // namespace LossyCompressionUtil

}  // namespace Quillory
