#pragma once

#include <cstdint>

#include "battle/SyncRounding.h"

namespace Quillory {

/// Addition and subtraction that wrap around instead of overflowing, for numbers from the network.
constexpr int32_t WrappingAdd(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b));
}
constexpr int32_t WrappingSubtract(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
}

/// A vector of integers, as sent over the network.
struct Vector3Int {
    int32_t x = 0, y = 0, z = 0;

    Vector3Int operator+(const Vector3Int& b) const {
        return {WrappingAdd(x, b.x), WrappingAdd(y, b.y), WrappingAdd(z, b.z)};
    }
    Vector3Int operator-(const Vector3Int& b) const {
        return {WrappingSubtract(x, b.x), WrappingSubtract(y, b.y), WrappingSubtract(z, b.z)};
    }
    bool operator==(const Vector3Int&) const = default;
};

/// Converts a vector to integers, after multiplying it by `unitsPerOne`. Halves are rounded to even.
inline Vector3Int ToUnits(const Vector3& v, float unitsPerOne) {
    return {ConvertFloat2Int32(v.x, unitsPerOne), ConvertFloat2Int32(v.y, unitsPerOne),
            ConvertFloat2Int32(v.z, unitsPerOne)};
}
inline Vector3 ToVector(const Vector3Int& v) {
    return {static_cast<float>(v.x), static_cast<float>(v.y), static_cast<float>(v.z)};
}

inline int32_t ToMilliseconds(float seconds) {
    return ConvertFloat2Int32(seconds, 1000);
}
inline float ToSeconds(int32_t milliseconds) {
    return static_cast<float>(milliseconds) * 0.001f;
}

}  // namespace Quillory
