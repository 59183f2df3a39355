#include "engine/math/Vector.h"

#include <algorithm>

#include "engine/math/Numbers.h"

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
    const Vector3 way = to - from;
    const float length = way.Length();
    return length <= step || length == 0 ? to : from + way / length * step;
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

}  // namespace Quillory
