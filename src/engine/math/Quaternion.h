#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

/// A rotation. Euler angles are in degrees, and are applied in the order roll (z), pitch (x), yaw (y). A yaw of +90
/// turns right; a positive pitch looks down.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    static Quaternion Euler(float pitch, float yaw, float roll);
    static Quaternion Euler(const Vector3& angles) { return Euler(angles.x, angles.y, angles.z); }
    static Quaternion AngleAxis(float degrees, const Vector3& axis);
    /// Returns the rotation that looks along `forward`. `forward` may be vertical. If it is zero, returns the identity.
    static Quaternion LookRotation(const Vector3& forward, const Vector3& up = Vector3::Up());
    static Quaternion FromToRotation(const Vector3& from, const Vector3& to);

    /// Applies `b` first, then this rotation.
    Quaternion operator*(const Quaternion& b) const;
    Vector3 operator*(const Vector3& v) const;
    bool operator==(const Quaternion& b) const;

    /// Returns angles in [0, 360).
    Vector3 EulerAngles() const;
    Quaternion Inverse() const { return {-x, -y, -z, w}; }
    /// Returns the identity if the quaternion's length is almost 0.
    Quaternion Normalized() const;
    bool Finite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z) && std::isfinite(w); }
};

float Dot(const Quaternion& a, const Quaternion& b);
/// Interpolates along the shorter arc. `part` is clamped to 0..1.
Quaternion Slerp(const Quaternion& from, const Quaternion& to, float part);
/// Returns the angle between two rotations, in degrees.
float Angle(const Quaternion& a, const Quaternion& b);

}  // namespace Quillory
