#include "engine/math/Vector.h"

#include <algorithm>

#include "engine/math/Numbers.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

namespace {

constexpr float kEqualSquared = 9.99999944e-11f;
constexpr float kNoLength = 1e-5f;

}  // namespace

bool Vector2::operator==(Vector2 b) const {
    return (*this - b).SquaredLength() < kEqualSquared;
}

bool Vector3::operator==(const Vector3& b) const {
    return (*this - b).SquaredLength() < kEqualSquared;
}

bool Vector4::operator==(const Vector4& b) const {
    const Vector4 d{x - b.x, y - b.y, z - b.z, w - b.w};
    return d.x * d.x + d.y * d.y + d.z * d.z + d.w * d.w < kEqualSquared;
}

Vector2 Vector2::Normalized() const {
    const float length = Length();
    return length > kNoLength ? *this / length : Vector2{};
}

Vector3 Vector3::Normalized() const {
    const float length = Length();
    return length > kNoLength ? *this / length : Vector3{};
}

Vector3 Lerp(const Vector3& from, const Vector3& to, float part) {
    return from + (to - from) * Clamp01(part);
}

Vector3 MoveTowards(const Vector3& from, const Vector3& to, float step) {
    const Vector3 delta = to - from;
    const float length = delta.Length();
    return length <= step || length == 0 ? to : from + delta / length * step;
}

float Angle(const Vector3& a, const Vector3& b) {
    const float lengths = std::sqrt(a.SquaredLength() * b.SquaredLength());
    if (lengths < 1e-15f) return 0;
    return std::acos(std::clamp(Dot(a, b) / lengths, -1.0f, 1.0f)) * kRadiansToDegrees;
}

Vector3 Project(const Vector3& v, const Vector3& onto) {
    const float squared = onto.SquaredLength();
    return squared < std::numeric_limits<float>::epsilon() ? Vector3{} : onto * (Dot(v, onto) / squared);
}

Vector3 ProjectOnPlane(const Vector3& v, const Vector3& normal) {
    return v - Project(v, normal);
}

Vector3 Reflect(const Vector3& v, const Vector3& normal) {
    return v - normal * (2 * Dot(v, normal));
}

float SignedAngle(const Vector3& a, const Vector3& b, const Vector3& axis) {
    return Dot(axis, Cross(a, b)) < 0 ? -Angle(a, b) : Angle(a, b);
}

Vector3 ClampMagnitude(const Vector3& v, float maxLength) {
    const float length = v.Length();
    return length > maxLength && length > 0 ? v / length * maxLength : v;
}

Vector3 Slerp(const Vector3& from, const Vector3& to, float part) {
    if (from.Length() <= kNoLength || to.Length() <= kNoLength) return Lerp(from, to, part);
    const Quaternion turn = Slerp(Quaternion(), Quaternion::FromToRotation(from, to), part);
    return turn * from.Normalized() * Lerp(from.Length(), to.Length(), part);
}

// Calculates the exact position and velocity of a critically damped spring, which comes to rest as fast as possible
// without swinging back and forth.
Vector3 SmoothDamp(const Vector3& from, const Vector3& to, Vector3& velocity, float smoothTime, float deltaTime,
                   float maxSpeed) {
    smoothTime = std::max(smoothTime, 1e-4f);
    // With this frequency, the result follows a steadily moving target about `smoothTime` seconds behind it.
    const float frequency = 2 / smoothTime;
    // To keep the speed below `maxSpeed`, follow a nearer target if `to` is too far away.
    const Vector3 offset = ClampMagnitude(from - to, maxSpeed * smoothTime);
    const Vector3 target = from - offset;

    // After the time t, the result is this far away from the target:
    //     (offset + (velocity + offset * frequency) * t) * exp(-frequency * t)
    // The new velocity is the derivative of this formula.
    const Vector3 linearTerm = (velocity + offset * frequency) * deltaTime;
    const float decay = std::exp(-frequency * deltaTime);
    const Vector3 result = target + (offset + linearTerm) * decay;
    const Vector3 newVelocity = (velocity - linearTerm * frequency) * decay;

    // Such a spring doesn't swing, but with a high initial velocity, it still passes the target once. Stop there.
    const bool overshoots = Dot(to - from, result - to) > 0;
    velocity = overshoots ? Vector3{} : newVelocity;
    return overshoots ? to : result;
}

Vector2 Lerp(Vector2 from, Vector2 to, float part) {
    return from + (to - from) * Clamp01(part);
}

}  // namespace Quillory
