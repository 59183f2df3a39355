#pragma once

#include <cmath>

#include "engine/math/Color.h"

namespace Quillory {

struct Vector2 {
    float x = 0, y = 0;

    Vector2 operator+(Vector2 b) const { return {x + b.x, y + b.y}; }
    Vector2 operator-(Vector2 b) const { return {x - b.x, y - b.y}; }
    Vector2 operator*(float scale) const { return {x * scale, y * scale}; }
    Vector2 operator/(float scale) const { return {x / scale, y / scale}; }
    Vector2 operator-() const { return {-x, -y}; }
    Vector2& operator+=(Vector2 b) { return *this = *this + b; }
    Vector2& operator-=(Vector2 b) { return *this = *this - b; }
    Vector2& operator*=(float scale) { return *this = *this * scale; }
    float& operator[](int axis) { return axis == 0 ? x : y; }
    float operator[](int axis) const { return axis == 0 ? x : y; }
    bool operator==(Vector2 b) const;

    float SquaredLength() const { return x * x + y * y; }
    float Length() const { return std::sqrt(SquaredLength()); }
    Vector2 Normalized() const;
};

/// A position or direction, usually in metres. x points right, y up and z forward.
struct Vector3 {
    float x = 0, y = 0, z = 0;

    static constexpr Vector3 Zero() { return {}; }
    static constexpr Vector3 One() { return {1, 1, 1}; }
    static constexpr Vector3 Up() { return {0, 1, 0}; }
    static constexpr Vector3 Down() { return {0, -1, 0}; }
    static constexpr Vector3 Forward() { return {0, 0, 1}; }
    static constexpr Vector3 Back() { return {0, 0, -1}; }
    static constexpr Vector3 Right() { return {1, 0, 0}; }
    static constexpr Vector3 Left() { return {-1, 0, 0}; }

    Vector3 operator+(const Vector3& b) const { return {x + b.x, y + b.y, z + b.z}; }
    Vector3 operator-(const Vector3& b) const { return {x - b.x, y - b.y, z - b.z}; }
    Vector3 operator*(float scale) const { return {x * scale, y * scale, z * scale}; }
    Vector3 operator/(float scale) const { return {x / scale, y / scale, z / scale}; }
    Vector3 operator-() const { return {-x, -y, -z}; }
    Vector3& operator+=(const Vector3& b) { return *this = *this + b; }
    Vector3& operator-=(const Vector3& b) { return *this = *this - b; }
    Vector3& operator*=(float scale) { return *this = *this * scale; }
    /// Vectors that are less than 1e-5 apart count as equal.
    bool operator==(const Vector3& b) const;

    float SquaredLength() const { return x * x + y * y + z * z; }
    float Length() const { return std::sqrt(SquaredLength()); }
    /// Returns zero if the length is 1e-5 or less.
    Vector3 Normalized() const;
    float& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
    float operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    bool Finite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }
};

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;

    Vector4 operator+(const Vector4& b) const { return {x + b.x, y + b.y, z + b.z, w + b.w}; }
    Vector4 operator-(const Vector4& b) const { return {x - b.x, y - b.y, z - b.z, w - b.w}; }
    Vector4 operator*(float scale) const { return {x * scale, y * scale, z * scale, w * scale}; }
    bool operator==(const Vector4& b) const;

    Vector3 Xyz() const { return {x, y, z}; }
};

inline Vector3 operator*(float scale, const Vector3& v) {
    return v * scale;
}
inline float Dot(Vector2 a, Vector2 b) {
    return a.x * b.x + a.y * b.y;
}
inline float Dot(const Vector3& a, const Vector3& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline Vector3 Cross(const Vector3& a, const Vector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float Distance(const Vector3& a, const Vector3& b) {
    return (a - b).Length();
}
inline float Distance(Vector2 a, Vector2 b) {
    return (a - b).Length();
}

inline Vector3 Scale(const Vector3& a, const Vector3& b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}
/// `part` is clamped to 0..1.
Vector3 Lerp(const Vector3& from, const Vector3& to, float part);
/// Moves by at most `step` towards `to`.
Vector3 MoveTowards(const Vector3& from, const Vector3& to, float step);
/// Returns the angle in degrees, from 0 to 180. Returns 0 if one of the vectors is zero.
float Angle(const Vector3& a, const Vector3& b);
Vector3 Project(const Vector3& v, const Vector3& onto);
Vector3 ProjectOnPlane(const Vector3& v, const Vector3& normal);

Vector3 Reflect(const Vector3& v, const Vector3& normal);
/// Returns the angle in degrees, from -180 to 180. Negative if the rotation from `a` to `b` is counter-clockwise, as
/// seen from the tip of the axis.
float SignedAngle(const Vector3& a, const Vector3& b, const Vector3& axis);
Vector3 ClampMagnitude(const Vector3& v, float maxLength);
/// Interpolates the direction and the length separately. `part` is clamped to 0..1.
Vector3 Slerp(const Vector3& from, const Vector3& to, float part);
/// Moves towards `to` like a spring, without overshooting. Arrives after about `smoothTime` seconds. Call this in each
/// frame, and pass the same variable for `velocity` each time.
Vector3 SmoothDamp(const Vector3& from, const Vector3& to, Vector3& velocity, float smoothTime, float deltaTime,
                   float maxSpeed = 1e30f);

inline Vector3 LerpUnclamped(const Vector3& from, const Vector3& to, float part) {
    return from + (to - from) * part;
}
inline Vector3 Min(const Vector3& a, const Vector3& b) {
    return {a.x < b.x ? a.x : b.x, a.y < b.y ? a.y : b.y, a.z < b.z ? a.z : b.z};
}
inline Vector3 Max(const Vector3& a, const Vector3& b) {
    return {a.x > b.x ? a.x : b.x, a.y > b.y ? a.y : b.y, a.z > b.z ? a.z : b.z};
}
inline Vector3 Abs(const Vector3& v) {
    return {std::abs(v.x), std::abs(v.y), std::abs(v.z)};
}

inline Vector2 operator*(float scale, Vector2 v) {
    return v * scale;
}
inline Vector2 Scale(Vector2 a, Vector2 b) {
    return {a.x * b.x, a.y * b.y};
}
Vector2 Lerp(Vector2 from, Vector2 to, float part);

}  // namespace Quillory
