#include "engine/math/Quaternion.h"

#include <algorithm>

#include "engine/math/Numbers.h"

namespace Quillory {

namespace {

/// Converts an angle to degrees in [0, 360).
float ToPositiveDegrees(float radians) {
    float degrees = std::fmod(radians * kRadiansToDegrees, 360.0f);
    if (degrees < 0) degrees += 360.0f;
    return degrees >= 360.0f ? 0.0f : degrees;
}

/// Returns the rotation whose right, up and forward axes are the given vectors. The vectors must be normalised,
/// perpendicular to each other and left-handed.
Quaternion FromAxes(const Vector3& right, const Vector3& up, const Vector3& forward) {
    // Each of the four formulas divides by a different component of the quaternion. Use one whose divisor isn't close
    // to 0. Otherwise, the result would be inaccurate.
    const float trace = right.x + up.y + forward.z;
    if (trace > 0) {
        const float s = std::sqrt(trace + 1.0f) * 2;
        return {(up.z - forward.y) / s, (forward.x - right.z) / s, (right.y - up.x) / s, s / 4};
    }
    if (right.x > up.y && right.x > forward.z) {
        const float s = std::sqrt(1.0f + right.x - up.y - forward.z) * 2;
        return {s / 4, (right.y + up.x) / s, (forward.x + right.z) / s, (up.z - forward.y) / s};
    }
    if (up.y > forward.z) {
        const float s = std::sqrt(1.0f + up.y - right.x - forward.z) * 2;
        return {(right.y + up.x) / s, s / 4, (up.z + forward.y) / s, (forward.x - right.z) / s};
    }
    const float s = std::sqrt(1.0f + forward.z - right.x - up.y) * 2;
    return {(forward.x + right.z) / s, (up.z + forward.y) / s, s / 4, (right.y - up.x) / s};
}

}  // namespace

Quaternion Quaternion::AngleAxis(float degrees, const Vector3& axis) {
    const Vector3 unit = axis.Normalized();
    if (unit.SquaredLength() == 0) return {};
    const float half = degrees * kDegreesToRadians / 2;
    const float sine = std::sin(half);
    return {unit.x * sine, unit.y * sine, unit.z * sine, std::cos(half)};
}

Quaternion Quaternion::Euler(float pitch, float yaw, float roll) {
    const auto half = [](float degrees) {
        const float angle = degrees * kDegreesToRadians / 2;
        return std::pair(std::sin(angle), std::cos(angle));
    };
    const auto [sinX, cosX] = half(pitch);
    const auto [sinY, cosY] = half(yaw);
    const auto [sinZ, cosZ] = half(roll);
    // `aim` is the rotation around y times the one around x. The result is `aim` times the rotation around z. Both are
    // calculated like `operator*`, but without the terms that are zero.
    const Quaternion aim{cosY * sinX, sinY * cosX, -(sinY * sinX), cosY * cosX};
    return {aim.x * cosZ + aim.y * sinZ, aim.y * cosZ - aim.x * sinZ, aim.w * sinZ + aim.z * cosZ,
            aim.w * cosZ - aim.z * sinZ};
}

Quaternion Quaternion::LookRotation(const Vector3& forward, const Vector3& up) {
    const Vector3 ahead = forward.Normalized();
    if (ahead.SquaredLength() == 0) return {};
    Vector3 right = Cross(up, ahead).Normalized();
    if (right.SquaredLength() == 0) return FromToRotation(Vector3::Forward(), ahead);
    return FromAxes(right, Cross(ahead, right), ahead);
}

Quaternion Quaternion::FromToRotation(const Vector3& from, const Vector3& to) {
    const Vector3 a = from.Normalized(), b = to.Normalized();
    if (a.SquaredLength() == 0 || b.SquaredLength() == 0) return {};
    const float cosine = Dot(a, b);
    if (cosine < -0.999999f) {
        // The directions are opposite, so turn by 180 degrees around any axis that is perpendicular to them.
        Vector3 axis = Cross(Vector3::Right(), a);
        if (axis.SquaredLength() < 1e-6f) axis = Cross(Vector3::Up(), a);
        return AngleAxis(180, axis);
    }
    // For an angle t, the quaternion is (sin(t / 2) * axis, cos(t / 2)). That is the same as (sin(t) * axis, 1 +
    // cos(t)), normalised. The length of the cross product is sin(t).
    const Vector3 axis = Cross(a, b);
    return Quaternion{axis.x, axis.y, axis.z, 1 + cosine}.Normalized();
}

Quaternion Quaternion::operator*(const Quaternion& b) const {
    return {w * b.x + x * b.w + y * b.z - z * b.y, w * b.y + y * b.w + z * b.x - x * b.z,
            w * b.z + z * b.w + x * b.y - y * b.x, w * b.w - x * b.x - y * b.y - z * b.z};
}

Vector3 Quaternion::operator*(const Vector3& v) const {
    const Vector3 axis{x, y, z};
    const Vector3 twice = Cross(axis, v) * 2;
    return v + twice * w + Cross(axis, twice);
}

bool Quaternion::operator==(const Quaternion& b) const {
    return Dot(*this, b) > 0.999999f;
}

Vector3 Quaternion::EulerAngles() const {
    const float sine = 2 * (w * x - y * z);
    if (std::abs(sine) > 0.999999f) {
        // When looking straight up or down, yaw and roll rotate around the same axis. Return the whole rotation as yaw.
        const float pitch = std::copysign(90.0f * kDegreesToRadians, sine);
        return {ToPositiveDegrees(pitch), ToPositiveDegrees(2 * std::atan2(y, w)), 0};
    }
    return {ToPositiveDegrees(std::asin(sine)),
            ToPositiveDegrees(std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y))),
            ToPositiveDegrees(std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z)))};
}

Quaternion Quaternion::Normalized() const {
    const float length = std::sqrt(Dot(*this, *this));
    return length > 1e-6f ? Quaternion{x / length, y / length, z / length, w / length} : Quaternion{};
}

float Dot(const Quaternion& a, const Quaternion& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}

Quaternion Slerp(const Quaternion& from, const Quaternion& to, float part) {
    const float t = Clamp01(part);
    const float signedCosine = Dot(from, to);
    const float cosine = std::abs(signedCosine);
    // The shares of both rotations. If they are almost equal, the sine would be too close to 0, and a linear
    // interpolation is accurate enough.
    float a = 1 - t, b = t;
    if (cosine < 0.9995f) {
        const float angle = std::acos(cosine), sine = std::sin(angle);
        a = std::sin(a * angle) / sine;
        b = std::sin(b * angle) / sine;
    }
    // A quaternion and its negative are the same rotation. Use the one that is nearer to `from`.
    if (signedCosine < 0) b = -b;
    return Quaternion{from.x * a + to.x * b, from.y * a + to.y * b, from.z * a + to.z * b, from.w * a + to.w * b}
        .Normalized();
}

float Angle(const Quaternion& a, const Quaternion& b) {
    const float cosine = std::min(std::abs(Dot(a, b)), 1.0f);
    return cosine > 0.999999f ? 0 : std::acos(cosine) * 2 * kRadiansToDegrees;
}

}  // namespace Quillory
