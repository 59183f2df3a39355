#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

/// A rotation. Euler angles in degrees: roll (z) first, then pitch (x), then yaw (y). Yaw +90 turns forward into right,
/// positive pitch looks down.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    static Quaternion Euler(float pitch, float yaw, float roll);
    static Quaternion Euler(const Vector3& angles) { return Euler(angles.x, angles.y, angles.z); }
    static Quaternion AngleAxis(float degrees, const Vector3& axis);
    /// Looks along `forward`, which may be vertical. Without a direction: no rotation.
    static Quaternion LookRotation(const Vector3& forward, const Vector3& up = Vector3::Up());
    static Quaternion FromToRotation(const Vector3& from, const Vector3& to);

    /// First `b`, then this.
    Quaternion operator*(const Quaternion& b) const;
    Vector3 operator*(const Vector3& v) const;
    bool operator==(const Quaternion& b) const;

    /// Each angle in [0, 360).
    Vector3 EulerAngles() const;
    Quaternion Inverse() const { return {-x, -y, -z, w}; }
    /// No rotation for a quaternion without length.
    Quaternion Normalized() const;
    bool Finite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z) && std::isfinite(w); }
};

float Dot(const Quaternion& a, const Quaternion& b);
/// The short way; the part of it is clamped to 0..1.
Quaternion Slerp(const Quaternion& from, const Quaternion& to, float part);
/// In degrees.
float Angle(const Quaternion& a, const Quaternion& b);

}  // namespace Quillory
