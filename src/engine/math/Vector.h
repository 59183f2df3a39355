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
    /// 0 is x, 1 is y.
    float& operator[](int axis) { return axis == 0 ? x : y; }
    float operator[](int axis) const { return axis == 0 ? x : y; }
    bool operator==(Vector2 b) const;

    float SquaredLength() const { return x * x + y * y; }
    float Length() const { return std::sqrt(SquaredLength()); }
    Vector2 Normalized() const;
};

/// x right, y up, z forward, in metres.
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
    /// Nearer than 1e-5 counts as equal.
    bool operator==(const Vector3& b) const;

    float SquaredLength() const { return x * x + y * y + z * z; }
    float Length() const { return std::sqrt(SquaredLength()); }
    /// Zero for a length up to 1e-5.
    Vector3 Normalized() const;
    /// 0 is x, 1 is y, 2 is z.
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

/// Component by component.
inline Vector3 Scale(const Vector3& a, const Vector3& b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}
/// The part of the way is clamped to 0..1.
Vector3 Lerp(const Vector3& from, const Vector3& to, float part);
/// At most `step` towards the target.
Vector3 MoveTowards(const Vector3& from, const Vector3& to, float step);
/// In degrees, 0 to 180; 0 when one of them has no length.
float Angle(const Vector3& a, const Vector3& b);
Vector3 Project(const Vector3& v, const Vector3& onto);
Vector3 ProjectOnPlane(const Vector3& v, const Vector3& normal);

Vector3 Reflect(const Vector3& v, const Vector3& normal);
/// Like `Angle`, negative when `a` turns into `b` against the clock, seen from the tip of the axis.
float SignedAngle(const Vector3& a, const Vector3& b, const Vector3& axis);
Vector3 ClampMagnitude(const Vector3& v, float longest);
/// Turns the direction and moves the length, both by the part of the way.
Vector3 Slerp(const Vector3& from, const Vector3& to, float part);
/// One step of a spring that arrives in about `smoothTime` and never overshoots. The caller keeps the velocity.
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
